import type { CSSProperties } from 'react'

/** Colours that carry a meaning, and sizes in points of the reference phone. */
export const Card = {
  PassFontColor: '#2EC17C',
  FailFontColor: '#DE6057',
  UntestedFontColor: '#868B95',
  TotalFontColor: '#29ABDB',
  DisabledFontColor: '#C7C7C7',

  ProjectTitleColor: '#174D6C',
  ValueColor: '#33475B',

  BackgroundColor: '#FFF',
  SeperatorColor: '#DDE3EA',

  ModalTitleFontColor: '#1D2B36',
  ModalButtonBackgroundColor: '#21658C',
  ModalOkButtonTextcolor: '#FFF',
  ModalCancelButtonBordercolor: '#B0B0B0',

  HomeAutoTestImagePlaceHolderHeight: 197,
  COPPER_WIREMAP_HEIGHT: 350,
  BottomBarHeight: 55,
} as const

export const TextColor = { Green: '#1B8819', DarkYellow: '#B8740E' } as const

export const BackgroundColor = {
  backgroundColor: '#EDEDED',
  backgroundGreen: '#D8FFD8',
  backgroundRed: '#FFD7D7',
  backgroundlightGray: '#F4F4F4',
} as const

/** Accent of each job type. */
export const ProfileTypeColors = {
  MMF: '#02cbff',
  SMF: '#ffdd04',
  ATF: '#ffa111',
  LCU: '#00bf63',
  MPO: '#ff6b35',
} as const

export const FiberColors = { MM: '#00D1FF', SM: '#FFBD59', Gray: '#E0E0E0' } as const

/** Accent of each edition. */
export const DeviceColors = { Qorvell: '#44dc7c', Brolvik: '#DA4409' } as const

/** Colours of the inspection of end faces; in stylesheets as "--inspection-pass" and so on. */
export const C = {
  pass: '#2E7D5B',
  fail: '#D32F2F',
  info: '#3F6E8C',
  green: '#2E7D5B',
  amber: '#A15C00',
  chrome: '#AEB6BE',
  hdrLabel: '#194055',
  hdrValue: '#21455A',
  text: '#26333F',
  pillText: '#222222',
  white: '#FFFFFF',
  black: '#000000',
  playCircle: '#2E7D5B',
  stopCircle: '#B3261E',
} as const

/** Texts of the inspection of end faces. */
export const T = {
  hdrLabel: { fontSize: 'var(--text-large)', fontWeight: 700, color: C.hdrLabel },
  hdrValue: { fontSize: 'var(--text-body)', color: C.hdrValue },
  status: { fontSize: 'var(--text-small)', color: C.green },
  body: { fontSize: 'var(--text-body)', color: C.text },
  bodyBold: { fontSize: 'var(--text-body)', fontWeight: 700, color: C.text },
  small: { fontSize: 'var(--text-small)', color: C.text },
  advisory: { fontSize: 'var(--text-small)', color: C.amber },
  /** The verdict has its own colour. */
  verdict: { fontSize: 'var(--text-figure)', fontWeight: 700 },
} as const satisfies Record<string, CSSProperties>

const inspectionProperties = Object.fromEntries(
  Object.entries(C).map(([name, color]) => [`--inspection-${name}`, color]),
)

/** A size in points of the reference phone, as a CSS length that grows with the frame. */
export const screenScale = (points: number): string => `${points / 10}rem`

/** Colours and measures for stylesheets, which have none of their own. */
export const themeProperties = {
  '--title': Card.ProjectTitleColor,
  '--text': Card.ModalTitleFontColor,
  '--value': Card.ValueColor,
  '--muted': '#5B6B7B',
  '--disabled': Card.DisabledFontColor,
  '--primary': Card.ModalButtonBackgroundColor,
  '--primary-soft': '#E6F0F6',
  '--on-primary': Card.ModalOkButtonTextcolor,
  '--surface': Card.BackgroundColor,
  '--surface-soft': BackgroundColor.backgroundlightGray,
  '--screen': BackgroundColor.backgroundColor,
  '--line': Card.SeperatorColor,
  '--line-strong': Card.ModalCancelButtonBordercolor,
  '--pass': Card.PassFontColor,
  '--pass-text': TextColor.Green,
  '--pass-soft': BackgroundColor.backgroundGreen,
  '--fail': Card.FailFontColor,
  '--fail-text': '#C62828',
  '--fail-soft': BackgroundColor.backgroundRed,
  '--warning': TextColor.DarkYellow,
  /** What cannot be pressed now, and its text. */
  '--off': '#E1E6EB',
  '--off-text': '#56636F',
  '--offline': '#D92D20',
  '--offline-title': '#B42318',
  '--offline-line': '#F2B8B5',

  '--toast-success': '#4CAF50',
  '--toast-error': '#F44336',
  '--toast-warning': '#FF9800',
  /** Where the background of simulated testers leads to, from white. */
  '--demo': '#FF6A4D',

  /** Rows of a list: the one that the user works with, and those that are selected. */
  '--current': '#D6EBF2',
  '--selected': '#E6E7E8',

  /** Lies over what is being pressed. */
  '--press': 'rgb(10 25 35 / 8%)',
  /** Darkens what lies beneath a dialog. */
  '--veil': 'rgb(10 25 35 / 45%)',
  /** Of cards on a screen, and of what floats above it. */
  '--shadow': '0 0.1rem 0.4rem rgb(20 40 60 / 12%)',
  '--shadow-raised': '0 1.2rem 4rem rgb(10 25 35 / 28%)',
  /** Lies over a tool that is on, and over a cable that is not followed. */
  '--running': '#00DF164D',
  '--not-live': 'rgb(113 113 113 / 40%)',
  /** Marks the fiber that is lit at this moment, with the text in it. */
  '--lit': '#FF9800',
  '--lit-text': '#6B3A00',
  /** Of the wires 1-2, 3-6, 4-5 and 7-8 of a copper cable. */
  '--pair-1': '#2E7D32',
  '--pair-2': '#EF6C00',
  '--pair-3': '#1565C0',
  '--pair-4': '#6D4C41',
  /** Of an MPO tester's values at its second wavelength, beside those in the colour of titles. */
  '--second-wavelength': '#0077A3',

  /** Of the bars of an MPO cable, the line that they may reach, and the fiber whose values are shown. */
  '--bar-pass': '#2F9736',
  '--bar-fail': '#E60000',
  '--bar-limit': '#FF0000',
  '--bar-chosen': 'rgba(47, 151, 54, 0.18)',

  ...inspectionProperties,

  '--untested': Card.UntestedFontColor,

  // The smallest text is still 12 px high on a phone 360 px wide.
  '--text-small': '1.3rem',
  '--text-body': '1.5rem',
  '--text-large': '1.8rem',
  '--text-figure': '2.6rem',
  '--text-verdict': '5.8rem',
  '--radius-small': '0.8rem',
  '--radius': '1.2rem',
  '--radius-large': '2rem',
  /** Of what ends in half a circle. */
  '--radius-round': '10rem',
  /** The least height of everything that can be tapped. */
  '--target': 'max(48px, 4.8rem)',
  /** The height of the bar at the foot of a screen. */
  '--bar': screenScale(Card.BottomBarHeight),
  /** The height of the set-up on the test hub, where there is room for it. */
  '--setup': screenScale(Card.HomeAutoTestImagePlaceHolderHeight),
} as CSSProperties
