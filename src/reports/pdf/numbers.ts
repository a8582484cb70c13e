/** As short as a PDF allows: few decimals, no zero before the point. */
export function short(value: number, decimals = 2): string {
  const rounded = Math.round(value * 10 ** decimals) / 10 ** decimals
  if (rounded === 0) return '0'
  return String(rounded).replace(/^(-?)0\./, '$1.')
}

export const shorts = (...values: number[]): string => values.map(value => short(value)).join(' ')
