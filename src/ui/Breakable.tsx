import { Fragment } from 'react'

interface BreakableProps {
  text: string
  /** Where it may break. */
  after?: RegExp
}

/** Words between strokes, such as "Pass/Fail", which may stand below each other. */
export const Breakable = ({ text, after = /(?<=\/)/ }: BreakableProps) =>
  text.split(after).map((part, index) => (
    <Fragment key={index}>
      {index > 0 && <wbr />}
      {part}
    </Fragment>
  ))

export const EmailAddress = ({ text }: { text: string }) => (
  <Breakable text={text} after={/(?<=[@.-])/} />
)
