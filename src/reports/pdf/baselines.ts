/** How far below the top of its box a text stands, which depends on the browser's rounding. */
export class Baselines {
  private readonly known = new Map<string, number>()

  constructor(private readonly frame: Document) {}

  below(family: string, weight: string, size: string): number {
    const key = `${family} ${weight} ${size}`
    let distance = this.known.get(key)
    if (distance === undefined) {
      distance = this.measure(family, weight, size)
      this.known.set(key, distance)
    }
    return distance
  }

  private measure(family: string, weight: string, size: string): number {
    const probe = this.frame.createElement('div')
    Object.assign(probe.style, {
      position: 'absolute',
      left: '0',
      top: '0',
      lineHeight: 'normal',
      whiteSpace: 'nowrap',
      fontFamily: family,
      fontWeight: weight,
      fontSize: size,
    })
    // An empty box in a line stands on the line.
    const foot = this.frame.createElement('span')
    foot.style.display = 'inline-block'
    probe.append('x', foot)
    this.frame.body.append(probe)
    const range = this.frame.createRange()
    range.selectNode(probe.firstChild!)
    const distance = foot.getBoundingClientRect().bottom - range.getBoundingClientRect().top
    probe.remove()
    return distance
  }
}
