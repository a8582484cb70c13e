const part = '[A-Za-z0-9]+(?:[.-][A-Za-z0-9]+)*'
const address = new RegExp(`^${part}@${part}(?:\\.[A-Za-z]{2,})+$`)

/** Whether an organisation can know its member by this address. */
export const isEmailAddress = (text: string): boolean => address.test(text)
