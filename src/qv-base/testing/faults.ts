/** A crash of the app's own code fails the test, even where the app goes on after it. */
import workerConsole from 'node:console'
import { afterEach, expect } from 'vitest'
import { sendReportsBy } from '@/platform/log'

const crash = /Error: (Cannot (read|set|destructure)|.+ is not (defined|iterable|a \w+)|Maximum call)/
const crashes: string[] = []
sendReportsBy(({ message, stack }) => {
  const [origin] = stack.split('\n')
  const isOnPurpose = /\.test\.ts|\/testing\//.test(origin)
  if (!isOnPurpose && crash.test(message)) crashes.push(`${message}\n${stack}`)
})

afterEach(() => expect(crashes.splice(0)).toEqual([]))

// happy-dom prints failed requests past Vitest, which hides the output of passing tests.
// eslint-disable-next-line no-console
if (workerConsole !== console) workerConsole.error = (...message) => console.error(...message)
