/*
 * Renders the drawings to static markup, without a browser, and checks them as text. Most tests
 * compare the data-part names in the order in which they are drawn, so those attributes and their
 * order are what the components must keep. The others look for a colour or an opacity in the
 * markup, or compare two whole pictures.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import DeviceLayout, { type DeviceLayoutProps } from './DeviceLayout'
import JumperLine from './JumperLine'

const on = { F1: true, F2: true }
const out = { F1: true, F2: false }
const off = { F1: false, F2: false }

/** The parts that depend on the inputs, in drawing order. */
const partsOf = (picture: string) =>
  [...picture.matchAll(/data-part="([^"]+)"/g)].map(([, name]) => name)
const draw = (props: DeviceLayoutProps) => renderToStaticMarkup(<DeviceLayout {...props} />)

/**
 * The outer route is drawn before the inner one, hence this order.
 */
const routes = ['F1 Info', 'F2 Info']

// Each row holds a title, the props and the expected parts. Without a configurationType the layout
// falls back to the loop. An override of 0 is falsy and therefore gives way to the layout's own
// type. The picture with question marks names no parts, so its rows expect an empty list.
test.each<[string, DeviceLayoutProps, string[]]>([
  ['a loop', { fiberConnection: on }, ['loop']],
  [
    'an open loop with its jumpers',
    { fiberConnection: off, jumperMethod: 'Three Jumper' },
    ['open loop', 'jumper', 'jumper'],
  ],
  ['two fibers', { configurationType: 'DEUD', fiberConnection: on }, routes],
  [
    'a fiber broken on its way back',
    { configurationType: 'DEBD', fiberConnection: out },
    ['F1 Info', 'Disconnected Fiber 2'],
  ],
  [
    'one fiber of a simplex test',
    { configurationType: 'SIMPLEX', fiberConnection: on },
    ['F2 Info'],
  ],
  [
    'another configuration in its place',
    { overrideDeviceConfiguration: 'DEUD', fiberConnection: on },
    routes,
  ],
  [
    'its own when the other is unknown',
    { overrideDeviceConfiguration: 0, fiberConnection: on },
    ['loop'],
  ],
  ['nothing but questions', { configurationType: 0, fiberConnection: on }, []],
  [
    'questions for a name it does not know',
    { configurationType: 'Loopback', fiberConnection: on },
    [],
  ],
])('it draws %s', (_, props, parts) => {
  // Order and number count too: a part drawn twice or too early fails.
  expect(partsOf(draw(props))).toEqual(parts)
})

test('a cable without light is grey between faint testers', () => {
  const dark = draw({ configurationType: 'DEUD', fiberConnection: off, showDeviceLable: true })
  expect(dark).not.toContain('#00D1FF')
  expect(dark).toContain('opacity="0.2"')
  // Only F1 is lit here, which must be enough for both the colour and the full opacity.
  const lit = draw({ configurationType: 'DEUD', fiberConnection: out, showDeviceLable: true })
  expect(lit).toContain('#00D1FF')
  expect(lit).not.toContain('opacity="0.2"')
})

test('both ways of a bi-directional test share an arrow only on request', () => {
  const props = { configurationType: 'DEBD', fiberConnection: on }
  expect(draw({ ...props, showDEBDArrows: true })).not.toBe(draw(props))
  // The layout passes the request on for DEBD alone, so for DEUD the markup must stay the same to
  // the last character.
  expect(draw({ ...props, configurationType: 'DEUD', showDEBDArrows: true })).toBe(draw(props))
})

// A method with n cords has n - 1 joints, each drawn as one jumper part.
test.each([
  ['One Jumper', 0],
  ['Two Jumper', 1],
  ['Three Jumper', 2],
])('%s joins its cords at %i places', (jumperMethod, joints) => {
  const picture = renderToStaticMarkup(<JumperLine jumperMethod={jumperMethod} />)
  expect(partsOf(picture)).toHaveLength(joints)
})
