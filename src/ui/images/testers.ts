import { drawing, type ImageSource } from './drawing'

/** A handheld tester: its kind on the screen, its family in the colour of the frame. */
export const tester = (kind: string, color: string): ImageSource =>
  drawing(
    48,
    48,
    `<path d="M18 3h3v4h-3zM27 3h3v4h-3z" fill="#33475B"/>
<rect x="10" y="6" width="28" height="40" rx="6" fill="#26323D"/>
<rect x="10" y="6" width="28" height="40" rx="6" fill="none" stroke="${color}" stroke-width="3"/>
<rect x="14" y="12" width="20" height="15" rx="2" fill="#fff"/>
<text x="24" y="23" font-family="Roboto, Arial, sans-serif" font-weight="700" font-size="${kind.length > 2 ? 8.5 : 10.5}" text-anchor="middle" textLength="${kind.length > 2 ? 16 : 15}" lengthAdjust="spacingAndGlyphs" fill="#174D6C">${kind}</text>
<circle cx="24" cy="36" r="4.5" fill="${color}"/><circle cx="16.5" cy="36" r="1.5" fill="#8FA3B3"/><circle cx="31.5" cy="36" r="1.5" fill="#8FA3B3"/>`,
  )
