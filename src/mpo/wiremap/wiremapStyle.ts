// Sizes and colours of an MPO cable's wiremap. Sizes are pixels: letters must be read on any phone.
import type { ValueOf } from '../../core/constants'

export const WiremapSize = { Small: 'S', Medium: 'M', Large: 'L' } as const
export type WiremapSize = ValueOf<typeof WiremapSize>

export const SIZE_OPTIONS = Object.values(WiremapSize).map(size => ({ label: size, value: size }))

export const WIREMAP_SIZE_PRESETS = {
  S: {
    connectorRadius: 7,
    /** From one position of the map to the next. */
    dotGap: 16,
    detailTextLineHeight: 14,
    detailWirePadding: 0,
    wireStrokeWidth: 1,
    fiberNumberFontSize: 12,
    detailTextFontSize: 12,
  },
  M: {
    connectorRadius: 10,
    dotGap: 24,
    detailTextLineHeight: 15,
    detailWirePadding: 3,
    wireStrokeWidth: 1.5,
    fiberNumberFontSize: 12,
    detailTextFontSize: 12,
  },
  L: {
    connectorRadius: 14,
    dotGap: 36,
    detailTextLineHeight: 20,
    detailWirePadding: 7,
    wireStrokeWidth: 2,
    fiberNumberFontSize: 14,
    detailTextFontSize: 14,
  },
} as const satisfies Record<WiremapSize, object>

export type SizePreset = { [Key in keyof (typeof WIREMAP_SIZE_PRESETS)['M']]: number }

const defaults = {
  /** Of the dots in values mode, from both edges. */
  horizontalPadding: 14,
  wireTextGap: 0,
  wireRowGap: 0,
  detailWireColor: '#5b5b5b',
  detailTextColor: '#557084',
  /** One colour for all lines of the map; dots keep those of their fibers. */
  wireLineColor: undefined as string | undefined,
  /** With a header above the drawing, which can fill the screen. */
  fullScreenEnabled: true,
  backgroundColor: '#FFF',
}

export type WiremapStyle = SizePreset & typeof defaults

export const styleFor = (size: WiremapSize, own?: Partial<WiremapStyle>): WiremapStyle => ({
  ...defaults,
  ...WIREMAP_SIZE_PRESETS[size],
  ...own,
})

/** Of losses and their legend. */
export const wavelengthColors = { W1: 'var(--title)', W2: 'var(--second-wavelength)' } as const

/** Each fiber keeps its own on its way. */
export const FIBER_COLORS = [
  ...['#CFB000', '#FA8D28', '#FF6E7E', '#EB4839', '#AF4B8C', '#8430DE', '#007f81', '#06BF08'],
  ...['#003342', '#C61982', '#728492', '#3D0270', '#8F3265', '#0e5052', '#0084ac', '#B88FF7'],
  ...['#CE1126', '#39B555', '#9b862c', '#f59667', '#215808', '#00828E', '#305e4a', '#815d0e'],
  ...['#42b4a9', '#E08582', '#80229B', '#BB3951', '#544883', '#D17A8E', '#262D35', '#809BBB'],
] as const

/** More fibers than there are colours begin again with the first one. */
export const getFiberColor = (fiber: number): string =>
  FIBER_COLORS[(fiber - 1) % FIBER_COLORS.length]!

/** Of fibers that stand out on the map of their cable. */
export const BAD_FIBER = '#f83838'
/** Of a position of the map that no fiber leads to. */
export const UNWIRED = '#9c9a9a'
/** Of a fiber that does not arrive, among the measured values. */
export const UNCONNECTED = '#FF0000'
