/**
 * Draws what a camera in the sales office sees, ten seconds that begin as they end, as an HLS segment and as a film:
 *   node backend/films/draw.mjs      (wants ffmpeg and the system's Chromium)
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'

const [seconds, rate, width, height] = [10, 10, 640, 360]

/**
 * Runs inside the browser page, where page.evaluate sends it as source text, so it can use its
 * argument and the page's globals but nothing else from this module. The helpers are nested in it
 * for that reason.
 */
const draw = ({ at, width, height }) => {
  // The canvas stays on window from frame to frame. Wall and floor together cover its full area,
  // which wipes the frame before.
  const canvas = (window.canvas ??= Object.assign(document.createElement('canvas'), { width, height }))
  const pen = canvas.getContext('2d')
  // One full circle over the film. The sines take whole multiples of it, so the end meets the
  // start; at 0.25 the front person stands at 250 + 40 = 290.
  const turn = at * Math.PI * 2
  const box = (colour, x, y, w, h, round = 0) => {
    pen.fillStyle = colour
    pen.beginPath()
    pen.roundRect(x, y, w, h, round)
    pen.fill()
  }
  const person = (x, y, coat, hair) => {
    box('rgb(0 0 0 / 12%)', x - 26, y + 92, 52, 10, 5)
    box(coat, x - 22, y + 22, 44, 76, 18)
    pen.fillStyle = '#f0c9a8'
    pen.beginPath()
    // 7 is more than 2π, which closes the circle.
    pen.arc(x, y + 8, 15, 0, 7)
    pen.fill()
    pen.fillStyle = hair
    pen.beginPath()
    pen.arc(x, y + 4, 15, Math.PI, 0)
    pen.fill()
  }
  box('#d9e0ea', 0, 0, width, 190)
  box('#b9c6d6', 0, 190, width, 170)
  for (const x of [40, 190, 340, 490]) box('#eef4fb', x, 26, 120, 116, 4)
  person(430 + 10 * Math.sin(turn), 128 + 2 * Math.sin(turn * 3), '#2f5fa8', '#2b2b33')
  person(510 + 6 * Math.sin(turn + 1), 132 + 2 * Math.sin(turn * 2), '#b5654a', '#4a3428')
  box('#7d6a58', 90, 232, 300, 84, 6)
  box('#9fc08a', 98, 222, 284, 70, 6)
  for (let tower = 0; tower < 7; tower++) {
    const tall = 44 + ((tower * 17) % 30)
    box('#f7f4ee', 116 + tower * 37, 262 - tall, 22, tall, 2)
    for (let floor = 6; floor < tall - 4; floor += 9)
      box('#a9bdd4', 120 + tower * 37, 262 - tall + floor, 14, 3)
  }
  // Drawn after the table, so this person stands in front of it.
  person(250 + 40 * Math.sin(turn), 236, '#3c8d6b', '#23232b')
  return canvas.toDataURL('image/png').split(',')[1]
}

const folder = mkdtempSync(join(tmpdir(), 'film-'))
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
const page = await browser.newPage()
for (let frame = 0; frame < seconds * rate; frame++) {
  // at runs from 0 to 0.99; a frame at 1 would show the first picture twice when the film loops.
  const picture = await page.evaluate(draw, { at: frame / (seconds * rate), width, height })
  writeFileSync(join(folder, `${String(frame).padStart(3, '0')}.png`), picture, 'base64')
}
await browser.close()
// Both films come from the same numbered pictures, whose three digits match %03d. The arguments
// become strings because execFileSync refuses numbers.
for (const type of ['mpegts', 'mp4'])
  execFileSync(
    'ffmpeg',
    [
      ...['-y', '-loglevel', 'error', '-framerate', rate, '-i', join(folder, '%03d.png')],
      ...['-c:v', 'libx264', '-profile:v', 'baseline', '-pix_fmt', 'yuv420p', '-crf', 30, '-g', rate * 5],
      ...['-movflags', '+faststart', '-f', type, join(import.meta.dirname, `sales-office.${type}`)],
    ].map(String),
  )
rmSync(folder, { recursive: true })
