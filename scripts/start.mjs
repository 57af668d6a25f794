import { installPackages, run } from './run.mjs'

installPackages()
run('npx', ['vite', ...process.argv.slice(2)])
