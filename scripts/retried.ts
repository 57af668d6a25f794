import type { Reporter } from 'vitest/node'

/** Ends the run by naming the tests that passed only at a second try: each hides a fault in the app or in itself. */
export const retried: Reporter = {
  onTestRunEnd(modules) {
    const names = modules.flatMap(module =>
      [...module.children.allTests('passed')]
        .filter(test => test.diagnostic()?.flaky)
        .map(
          test => `  ${module.relativeModuleId} > ${test.fullName}\n${test.result().errors?.[0]?.message}\n`,
        ),
    )
    if (names.length) console.log(`\nPassed only at a second try, to be fixed:\n${names.join('\n')}\n`)
  },
}
