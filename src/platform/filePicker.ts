export interface FilePicker {
  /** Nothing opens long after a tap: the user has to tap once more then. */
  needsTap(): boolean
  /**
   * Lets the user choose a file; undefined when there is none. `kinds` are extensions and media types.
   * Old browsers never tell that the user chose nothing, so nothing else may wait for the answer.
   * A phone opens its camera instead when a new photo is asked for.
   */
  pick(kinds: readonly string[], options?: { isNewPhoto?: boolean }): Promise<File | undefined>
}

/** The phone's browser view opens the phone's own list of files. */
export const createFilePicker = (): FilePicker => ({
  needsTap: () => !navigator.userActivation.isActive,
  pick: (kinds, { isNewPhoto } = {}) =>
    new Promise(resolve => {
      const input = document.createElement('input')
      input.type = 'file'
      input.accept = kinds.join()
      if (isNewPhoto) input.capture = 'environment'
      input.onchange = () => resolve(input.files?.[0])
      input.oncancel = () => resolve(undefined)
      input.click()
    }),
})
