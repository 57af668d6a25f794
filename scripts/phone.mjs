/** Serves a build to the local network over HTTPS, without which a phone's browser has no microphone or camera. */
import { installPackages, run } from './run.mjs'
import { build } from './served.mjs'

const output = '.cache/phone'

installPackages()
build(output)
run('npx', ['vite', 'preview', '--outDir', output, '--mode', 'phone', '--host', ...process.argv.slice(2)])
