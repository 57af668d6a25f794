import { installPackages, run } from './run.mjs'

installPackages()
run('npx', ['vite', '--host', ...process.argv.slice(2)])
