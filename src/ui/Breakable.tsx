import { Fragment } from 'react'

/** Words between strokes, such as "Pass/Fail", which may stand below each other. */
export const Breakable = ({ text }: { text: string }) =>
  text.split(/(?<=\/)/).map((part, index) => (
    <Fragment key={index}>
      {index > 0 && <wbr />}
      {part}
    </Fragment>
  ))
