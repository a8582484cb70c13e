import { drawWhole } from '../core/numbers'
import { roundExact } from '../core/rounding'
import { NO_WIRE } from '../drivers/copperPairs'
import { generateRandomPoEInput, POE_PSE_CAPABILITY_COLUMNS } from '../packets/poe'
import { encodeCopperWiremap } from '../packets/wiremap'

const UNSHIELDED = 0x80
const HIGH_VOLTAGE = 0x40
const MISWIRE = 0x20
const SPLIT = 0x10
const SHORT = 0x08
const OPEN = 0x04
const CROSSOVER = 0x02
const PATCHED = 0x01

const straight = [0, 1, 2, 3, 4, 5, 6, 7]
const noShorts = straight.map(() => NO_WIRE)
const patchCord = [2, 0, 2, 0]

interface Cable {
  status: number
  /** Wires of the main end: the pin that each reaches, 8 open, 10 split. */
  main?: number[]
  /** 9: to the shield; 11 and above: wires with the same code are shorted together. */
  short?: number[]
  /** Tenths of an ohm, or hundredths of a volt on a live line. */
  resistances?: number[]
  capacitances: number[]
}

/** The cables that the simulated copper tester finds one after the other. */
const cables: Cable[] = [
  { status: PATCHED, capacitances: [2500, 2420, 2480, 2450] },
  {
    status: UNSHIELDED | SPLIT | CROSSOVER,
    main: [10, 10, 2, 3, 4, 7, 6, 5],
    capacitances: [500, 480, 520, 495],
  },
  { status: PATCHED, resistances: [21, 11, 10, 1], capacitances: [5000, 4920, 5080, 4950] },
  {
    status: UNSHIELDED | HIGH_VOLTAGE | OPEN,
    main: [8, 0, 3, 8, 4, 5, 6, 10],
    resistances: [150, 80, 0, 50],
    capacitances: [2000, 1950, 2050, 1980],
  },
  { status: CROSSOVER, main: [0, 1, 2, 8, 6, 7, 4, 5], capacitances: [3500, 3420, 3580, 3480] },
  {
    status: UNSHIELDED | SHORT | OPEN,
    short: [11, 11, 8, 11, 9, 9, 8, 9],
    capacitances: [1250, 1200, 1280, 1235],
  },
  { status: MISWIRE, main: [1, 0, 2, 3, 4, 5, 6, 7], capacitances: [4000, 3950, 4050, 3980] },
  {
    status: UNSHIELDED | SPLIT | SHORT | OPEN,
    main: [0, 8, 2, 10, 4, 8, 6, 10],
    short: [11, 11, 9, 12, 12, 12, 8, 9],
    capacitances: [1500, 1450, 1550, 1480],
  },
]

/** What a copper tester sends for each of its cables. */
export const generateWiremapValues = (): number[][] =>
  cables.map(({ status, main = straight, short = noShorts, resistances = patchCord, ...cable }) =>
    encodeCopperWiremap({
      status,
      remoteId: 1,
      main,
      remote: straight,
      short,
      resistances,
      capacitances: cable.capacitances,
    }),
  )

/** Four values that lie close together, as those of one cable do. */
function drawPairs(lowest: number, highest: number, spread: number): number[] {
  const middle = lowest + Math.random() * (highest - lowest)
  const draw = () => roundExact(middle + (2 * Math.random() - 1) * spread)
  return Array.from({ length: 4 }, draw)
}

/** A good cable: what a copper tester says when it is asked before it has reported any. */
export const drawGoodCable = () => ({
  isPatched: true,
  remoteId: 1,
  shieldStatus: Math.random() < 0.5,
  resistanceData: drawPairs(1, 3, 0.5),
  lengthData: drawPairs(5, 100, 2),
  rawLengthData: drawPairs(5, 100, 2),
})

/** A live port: one of the capabilities that a power source can have. */
export function generatePoEFrame(): number[] {
  const index = drawWhole(0, POE_PSE_CAPABILITY_COLUMNS.length - 1)
  const { type, highestClass } = POE_PSE_CAPABILITY_COLUMNS[index]!
  return generateRandomPoEInput([type, type], [highestClass, highestClass], [25, 95])
}
