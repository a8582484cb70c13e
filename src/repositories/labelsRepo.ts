import { ActionFileType } from '../core/constants'
import type { LabelModel } from '../core/records'
import { Extension, ParentModal } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { readEach } from './readEach'

/** The simple label schemes that jobs have had. They are kept, but no screen offers them. */
export const LabelsRepo = {
  /** Replaces a scheme of the same name. */
  async createLabels(scheme: LabelModel): Promise<true> {
    const storage = new StorageManager()
    await storage.makeFolder(ActionFileType.LABELSCHEME, new ParentModal())
    return storage.writeFile(scheme, ActionFileType.LABELSCHEME, new ParentModal())
  },

  async getAllLable(): Promise<LabelModel[]> {
    const storage = new StorageManager()
    const files = await storage.getFileList(ActionFileType.LABELSCHEME, new ParentModal())
    const names = files.map(({ name }) => name.slice(0, -Extension.JSON.length))
    return readEach(names, async LabelSchemeName => {
      const { Name, Start, End, CurrentLabel, CreatedOn, LabelSchmeType } = await storage.readFile(
        ActionFileType.LABELSCHEME,
        { LabelSchemeName },
      )
      return { Name, Start, End, CurrentLabel, CreatedOn, LabelSchmeType }
    })
  },
}
