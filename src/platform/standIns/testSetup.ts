// Runs before each test file: the app's modules expect a platform to be there when they load.

import { setPlatform } from '../platform'
import { createMemoryPlatform } from './memory'

setPlatform(createMemoryPlatform())
