import type { Task } from '../../../core/flow'
import { logInfo, toJson } from '../../../core/log'
import type { Tester } from '../../../drivers/testers'

/** Ends what the device shows of a test. */
const END = 9

/** Nothing depends on it any more. */
export const endDisplay = (tester: Tester): void =>
  void tester
    .writeTestState([END])
    .catch(error => logInfo(`The device was not told of the end | ${toJson(error)}`))

/**
 * The first thing that is heard. `listen` answers with the end of it, which comes with that of the step.
 */
export function hear<T>(
  task: Task<never>,
  listen: (take: (heard: T) => void, fail: (reason: unknown) => void) => () => void,
): Promise<T> {
  const heard = new Promise<T>((resolve, reject) => task.onEnd(listen(resolve, reject)))
  const answer = task.answer(heard)
  // The device may refuse its command before anybody waits.
  answer.catch(() => {})
  return answer
}
