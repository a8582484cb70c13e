/** Identity of a project, job or file that survives renames: a random UUID and the time in ms. */
export const newIdentity = (): string => `${crypto.randomUUID()}${Date.now()}`
