/** Serves a build to the local network over HTTPS, without which a phone's browser has no microphone or camera. */
import { installPackages, run } from './run.mjs'

const outDir = ['--outDir', '.cache/phone']

installPackages()
run('npx', ['vite', 'build', ...outDir, '--logLevel', 'warn'])
run('npx', ['vite', 'preview', ...outDir, '--mode', 'phone', '--host', ...process.argv.slice(2)])
