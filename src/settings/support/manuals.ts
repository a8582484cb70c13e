/*
 * Lists the manuals of the edition and opens them. openPDF copies a manual from the app's assets
 * into the documents through writeDocument, then asks the platform to open that copy. Whatever
 * fails on the way ends in one place, as a log entry and a toast.
 */
import { LogCategory } from '../../core/constants'
import { isQeb } from '../../core/edition'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import { writeDocument } from '../../repositories/documents'
import { Path } from '../../storage/paths'

interface Manual {
  /**
   * A key of strings.HelpMenu, not the text itself, so the compiler rejects a title that has no
   * entry there.
   */
  title: keyof typeof strings.HelpMenu
  fileName: string
  testId: string
}

const quickStart: readonly Manual[] = [
  {
    title: 'NOXELQSGUIDE',
    fileName: 'Noxel Quick Start Guide.pdf',
    testId: 'NoxelQuickStartGuide',
  },
  {
    title: 'TAVIKQSGUIDE',
    fileName: 'Tavik Quick Start Guide.pdf',
    testId: 'TavikQuickStartGuide',
  },
]

/** What this edition ships. "npm run manuals" makes the files. */
export const manuals: readonly Manual[] = [
  {
    title: 'MARVEXUSERGUIDE',
    fileName: isQeb ? 'TarnelloQuickStartUserGuide.pdf' : 'Marvex_User_Manual_V2.1.pdf',
    testId: 'userGuideBtn',
  },
  ...(isQeb ? [] : quickStart),
]

/**
 * A generator because writeDocument takes its content in pieces; here the whole manual is one
 * piece, passed on as a copy. A failed read surfaces while writeDocument consumes it, inside the
 * try block of openPDF.
 */
async function* readManual(fileName: string) {
  yield (await platform.assets.readBytes(Path.QuickStartUserGuide + fileName)).slice()
}

/** Shows a manual in the phone's viewer, which reads only the user's documents. */
export async function openPDF(fileName: string): Promise<void> {
  try {
    const path = await writeDocument(fileName, readManual(fileName))
    // No path counts as a failure, just like a viewer that doesn't open.
    const outcome = path ? await platform.share.openFile(path) : 'failed'
    // Thrown so that this case takes the same way as a failed read or write; its message becomes
    // part of the toast.
    if (outcome === 'failed') throw new Error(strings.Toast.FILESHAREERROR)
  } catch (error) {
    logError('Error in loading quick start guide', LogCategory.ACTION, error)
    const { message } = error as Error
    ToastService.show(formatString(strings.HelpMenu.PDFERROR, message), 'error', ToastTime.LONG)
  }
}
