/** As people sort: "Job 2" before "Job 10", and "alpha" beside "Alpha". */
export const compareNames = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
  .compare
