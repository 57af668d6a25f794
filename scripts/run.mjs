import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, statSync } from 'node:fs'

export function run(command, args, options = {}) {
  const { status } = spawnSync(command, args, { stdio: 'inherit', ...options })
  if (status !== 0) process.exit(status ?? 1)
}

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs) return
  run('npm', [existsSync('node_modules') ? 'install' : 'ci', '--no-fund', '--no-audit', '--loglevel=error'])
}

/** Runs Node programs at the same time, prints each one's output when it ends, and exits if any of them failed. */
export async function runSideBySide(jobs) {
  const failed = []
  const began = Date.now()
  await Promise.all(
    Object.entries(jobs).map(async ([name, { args, env }]) => {
      const child = spawn('node', args, {
        env: { ...process.env, ...env },
        stdio: ['ignore', 'pipe', 'pipe'],
      })
      const output = []
      for (const stream of [child.stdout, child.stderr]) stream.on('data', chunk => output.push(chunk))
      const [status] = await once(child, 'close')
      if (status !== 0) failed.push(name)
      const seconds = Math.round((Date.now() - began) / 1000)
      console.log(
        `== ${name}: ${status === 0 ? 'passed' : 'FAILED'} in ${seconds} s\n${Buffer.concat(output)}`,
      )
    }),
  )
  if (!failed.length) return
  console.error(`Failed: ${failed.join(', ')}`)
  process.exit(1)
}
