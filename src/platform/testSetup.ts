// Runs before each test file: the app's modules expect a platform to be there when they load.
import { createMemoryPlatform } from './memory'
import { setPlatform } from './platform'

setPlatform(createMemoryPlatform())
