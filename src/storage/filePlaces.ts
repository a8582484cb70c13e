// Where each kind of file lies. `paths.ts` has the names of the folders.
import { ActionFileType as Kind } from '../core/constants'
import { Name } from '../core/names'
import { restoreSanitizedFileName, sanitizeFileName } from './fileNames'
import { Extension, type ParentModal, Path } from './paths'
import { pathSegment } from './segments'

/** Where a kind of file or folder lies, below the app folder. */
type Place = (context: ParentModal) => string
/**
 * A kind without an entry yields undefined, so a table also says which kinds an operation knows.
 */
type Places = Partial<Record<Kind, Place>>

const join = (...parts: string[]): string => parts.join('/')
/**
 * Escapes the name before the extension is added: "a:b" turns into "a_3Ab" and then gets ".json".
 * A missing name is treated as an empty one.
 */
const escaped = (name: string | undefined): string =>
  pathSegment(sanitizeFileName(name ?? '')) + Extension.JSON

/**
 * The root is fixed when the tables are built, the names come from the context of each call.
 * Project names go in without the escaping that result names get.
 */
const project =
  (root: string): Place =>
  ({ ProjectName }) =>
    join(root, pathSegment(ProjectName))
/**
 * Builds on the project's place, so the job "J" of "P" lies at "Projects/P/J".
 */
const job =
  (root: string): Place =>
  context =>
    join(project(root)(context), pathSegment(context.ProfileName))
const results =
  (root: string): Place =>
  context =>
    join(job(root)(context), Path.TestResultsPath)
/**
 * A result named "a:b" of that job lies at "Projects/P/J/TestResults/a_3Ab.json".
 */
const result =
  (root: string): Place =>
  context =>
    join(results(root)(context), escaped(context.TestResultName))
const within =
  (folder: Place, name: string): Place =>
  context =>
    join(folder(context), name)
const at =
  (path: string): Place =>
  () =>
    path

/**
 * Both roots go through the same builders, so the recycle bin mirrors the live tree and an item is
 * restored by changing only the root.
 */
const { ProjectBasePath: LIVE, RecycleBin: BIN } = Path
const master = (folder: string): Place => at(join(Path.MasterBasePath, folder))
/**
 * Adds no extension, so CSVFileName must be the whole file name.
 */
const masterFile =
  (folder: string): Place =>
  ({ CSVFileName }) =>
    join(Path.MasterBasePath, folder, pathSegment(CSVFileName))
const labelScheme: Place = ({ LabelSchemeName }) => join(Path.LabelPath, escaped(LabelSchemeName))
/** Made by the sync from names that it has already checked against these tables. */
const customPath: Place = ({ CustomPath }) =>
  (CustomPath ?? '').split('/').map(pathSegment).join('/')
/**
 * Takes the name as it stands; for reading, QueueLog must bring its ".json" along.
 */
const queueLog: Place = ({ QueueLog }) => join(Path.QueueLogBasePath, pathSegment(QueueLog))

/** Files that hold one JSON envelope. */
export const filePlaces: Places = {
  [Kind.PROJECTSETTING]: within(project(LIVE), Name.Projectsettings),
  [Kind.JOBSETTING]: within(job(LIVE), Name.Jobsettings),
  [Kind.LABELS]: within(job(LIVE), Name.Labels),
  [Kind.CURRENTLABEL]: within(job(LIVE), Name.CurrentLabel),
  [Kind.LABELSCHEME]: labelScheme,
  [Kind.SETTINGS]: at(Name.SettingsJson),
  [Kind.TESTRESULT]: result(LIVE),
  [Kind.USERS]: at(Name.UsersFileName),
  [Kind.SERVICEACCOUNTFILE]: at(Name.ServiceAccount),
  [Kind.QUEUELOGMANAGERFILE]: queueLog,
  [Kind.CLOUDIDFile]: within(customPath, Name.CloudIDFile),
}

/** Files of the recycle bin, which are only read. */
export const recycledFilePlaces: Places = {
  [Kind.RESTOREPROJECTSETTING]: within(project(BIN), Name.Projectsettings),
  [Kind.RESTOREJOBSETTING]: within(job(BIN), Name.Jobsettings),
  [Kind.RESTORETESTRESULT]: result(BIN),
}

/** Tables that the user added. */
export const csvFilePlaces: Places = {
  [Kind.CABLE]: masterFile(Path.Cable),
  [Kind.COPPERCABLE]: masterFile(Path.Cable),
  [Kind.CONNECTOR]: masterFile(Path.Connector),
  [Kind.COPPERCONNECTOR]: masterFile(Path.Connector),
  [Kind.LIMIT_CERTIFICATION]: masterFile(Path.Limit),
}
/** Copper tables lie beside the others and are read with them. */
export const readableCsvKinds: readonly Kind[] = [
  Kind.CABLE,
  Kind.CONNECTOR,
  Kind.LIMIT_CERTIFICATION,
]

/** What is renamed and deleted as one. */
export const itemPlaces: Places = {
  [Kind.PROJECTSETTING]: project(LIVE),
  [Kind.JOBSETTING]: job(LIVE),
  [Kind.LABELSCHEME]: labelScheme,
  [Kind.TESTRESULT]: result(LIVE),
  [Kind.RECYCLEDPROJECTS]: project(BIN),
  [Kind.RECYCLEDJOBS]: job(BIN),
  [Kind.RECYCLEDTESTRESULT]: result(BIN),
}

/**
 * Kinds whose names are escaped and stored with ".json". storedName and givenName both rely on
 * this list; givenName undoes the escaping but leaves the extension.
 */
const escapedItems: readonly Kind[] = [Kind.LABELSCHEME, Kind.TESTRESULT, Kind.RECYCLEDTESTRESULT]
/** The name on disk of an item that is called so. */
export const storedName = (kind: Kind, name: string): string =>
  escapedItems.includes(kind) ? escaped(name) : pathSegment(name)

export const deletablePlaces: Places = {
  ...itemPlaces,
  [Kind.SERVICEACCOUNTFILE]: at(Name.ServiceAccount),
  // Here QueueLog comes without its extension, other than in filePlaces: "17" leads to
  // "QueueLogs/17.json".
  [Kind.QUEUELOGMANAGERFILE]: context => queueLog(context) + Extension.JSON,
  [Kind.USERS]: at(Name.UsersFileName),
}

/**
 * A kind can mean something else here than in other tables. PROJECTSETTING and JOBSETTING are
 * folders, while filePlaces has their settings files; CABLE is the folder of the tables, not one
 * table; RESTORETESTRESULT is a recycled job's results folder, while moves and copies take it for
 * a single file. QUEUELOGMANAGERFILE goes by CustomPath, not by QueueLog.
 */
export const testedPlaces: Places = {
  [Kind.PROJECTSETTING]: project(LIVE),
  [Kind.JOBSETTING]: job(LIVE),
  [Kind.JOBSETTINGSFILE]: within(job(LIVE), Name.Jobsettings),
  [Kind.LABELSCHEME]: labelScheme,
  [Kind.CURRENTLABEL]: within(job(LIVE), Name.CurrentLabel),
  [Kind.TESTRESULTFOLDER]: results(LIVE),
  [Kind.TESTRESULT]: result(LIVE),
  [Kind.CABLE]: master(Path.Cable),
  [Kind.CONNECTOR]: master(Path.Connector),
  [Kind.LIMIT_CERTIFICATION]: master(Path.Limit),
  [Kind.MAINFOLDER]: at(''),
  [Kind.PROJECTROOT]: at(LIVE),
  [Kind.QUEUELOGMANAGERFILE]: customPath,
  [Kind.CLOUDIDFile]: within(customPath, Name.CloudIDFile),
  [Kind.RESTOREPROJECTS]: project(BIN),
  [Kind.RESTOREJOBS]: job(BIN),
  [Kind.RESTORETESTRESULT]: results(BIN),
  [Kind.RESTORETESTRESULTFILE]: result(BIN),
}

/**
 * For kinds that are single files, this is the folder that has to hold them: TESTRESULT gives the
 * job's results folder, LABELSCHEME the one for labels.
 */
export const madeFolders: Places = {
  [Kind.PROJECTSETTING]: project(LIVE),
  [Kind.JOBSETTING]: job(LIVE),
  [Kind.LABELSCHEME]: at(Path.LabelPath),
  [Kind.TESTRESULT]: results(LIVE),
  [Kind.MAINFOLDER]: at(''),
  [Kind.RECYCLEDPROJECTS]: at(BIN),
}

/** Folders whose sub-folders are listed. */
export const listedFolders: Places = {
  [Kind.PROJECTSETTING]: at(LIVE),
  [Kind.JOBSETTING]: project(LIVE),
  [Kind.RECYCLEDPROJECTS]: at(BIN),
  [Kind.RECYCLEDJOBS]: project(BIN),
}

/** Folders whose files are listed. */
export const listedFiles: Places = {
  [Kind.LABELSCHEME]: at(Path.LabelPath),
  [Kind.TESTRESULT]: results(LIVE),
  [Kind.RECYCLEDTESTRESULT]: results(BIN),
  [Kind.CABLE]: master(Path.Cable),
  [Kind.CONNECTOR]: master(Path.Connector),
  [Kind.LIMIT_CERTIFICATION]: master(Path.Limit),
  [Kind.USERS]: at(''),
  [Kind.SERVICEACCOUNTFILE]: at(''),
  [Kind.PROJECTSETTING]: project(LIVE),
  [Kind.JOBSETTING]: job(LIVE),
  [Kind.RECYCLEDPROJECTS]: project(BIN),
  [Kind.RECYCLEDJOBS]: job(BIN),
  [Kind.QUEUELOGMANAGERFILE]: at(Path.QueueLogBasePath),
}
/** The name that a listed file was given. */
export const givenName = (kind: Kind, name: string): string =>
  escapedItems.includes(kind) ? restoreSanitizedFileName(name) : name

/**
 * For PROJECTSETTING and JOBSETTING both sides use the same place, so a rename needs a different
 * context for each side. The others can do with one context, since the root differs.
 */
export const moves: Partial<Record<Kind, readonly [from: Place, to: Place]>> = {
  [Kind.PROJECTSETTING]: [project(LIVE), project(LIVE)],
  [Kind.JOBSETTING]: [job(LIVE), job(LIVE)],
  [Kind.RECYCLEDPROJECTS]: [project(LIVE), project(BIN)],
  [Kind.RECYCLEDJOBS]: [job(LIVE), job(BIN)],
  [Kind.RECYCLEDTESTRESULT]: [result(LIVE), result(BIN)],
  [Kind.RESTOREPROJECTS]: [project(BIN), project(LIVE)],
  [Kind.RESTOREJOBS]: [job(BIN), job(LIVE)],
  [Kind.RESTORETESTRESULT]: [result(BIN), result(LIVE)],
}

/**
 * Takes the builder instead of a finished place because it needs one for each root: with `job`,
 * the file goes from the job in the bin to the live job of the same names.
 */
const backAs = (folder: (root: string) => Place, name: string): readonly [Place, Place] => [
  within(folder(BIN), name),
  within(folder(LIVE), name),
]
/**
 * Both sides are the same place, so only different contexts, such as two jobs, lead to different
 * files.
 */
const ofJob = (name: string): readonly [Place, Place] => [
  within(job(LIVE), name),
  within(job(LIVE), name),
]
/**
 * RESTORETESTRESULT has the same pair as in moves, but a copy leaves the file in the bin.
 */
export const copies: Partial<Record<Kind, readonly [from: Place, to: Place]>> = {
  [Kind.LABELS]: ofJob(Name.Labels),
  [Kind.CURRENTLABEL]: ofJob(Name.CurrentLabel),
  [Kind.TESTRESULT]: [result(LIVE), result(LIVE)],
  [Kind.RESTOREPROJECTSETTING]: backAs(project, Name.Projectsettings),
  [Kind.RESTOREJOBSETTING]: backAs(job, Name.Jobsettings),
  [Kind.RESTORELABELS]: backAs(job, Name.Labels),
  [Kind.RESTORECURRENTLABEL]: backAs(job, Name.CurrentLabel),
  [Kind.RESTORETESTRESULT]: [result(BIN), result(LIVE)],
}
