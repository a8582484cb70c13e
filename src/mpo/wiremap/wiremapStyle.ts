// How large the wiremap of an MPO cable is drawn, in pixels: letters must be read on any phone.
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
