/**
 * Speaks the transcripts of this folder and writes when each sentence begins and ends.
 * Needs espeak-ng and ffmpeg; only for who changes a talk: node backend/sounds/speak.mjs [name ...]
 * `say` is the sentence in pinyin with tone numbers, `pause` a silence in ms.
 */
import { spawnSync } from 'node:child_process'
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const folder = import.meta.dirname
/**
 * Samples a second for speech, room tone and the raw input of ffmpeg alike. Times are sample
 * positions divided by it.
 */
const rate = 22050
const voices = { sale: ['cmn-latn-pinyin+f3', '178', '48'], customer: ['cmn-latn-pinyin+m3', '172', '44'] }

/**
 * Sound comes back through stdout, which is why the buffer may grow to 256 MB; Node's default of 1
 * MB is too little for it.
 */
function run(command, args, input) {
  const { stdout, stderr, status } = spawnSync(command, args, { input, maxBuffer: 1 << 28 })
  if (status !== 0) throw new Error(`${command}: ${stderr}`)
  return stdout
}

function speak({ role, say }) {
  const [voice, speed, pitch] = voices[role]
  const wav = run('espeak-ng', ['-v', voice, '-s', speed, '-p', pitch, '-a', '85', '--stdout', say])
  // Sound begins after the word data and four bytes of length.
  const sound = wav.subarray(wav.indexOf('data') + 8)
  // The copy starts at offset 0 and has an even length, as 16-bit samples need.
  const samples = new Int16Array(new Uint8Array(sound.subarray(0, sound.length & ~1)).buffer)
  const heard = sample => Math.abs(sample) > 250
  // Cuts the quiet edges, so that the written times fit the audible words. If nothing is loud
  // enough, the result is empty.
  return samples.subarray(Math.max(0, samples.findIndex(heard)), samples.findLastIndex(heard) + 1)
}

/** A room is never quite still, and some players take true silence for a fault. */
function room(length) {
  const samples = new Int16Array(length)
  let level = 0
  for (let at = 0; at < length; at++) {
    // Keeps 98% of the last level and adds a step of at most 7.7 either way, so it stays below
    // about 385. The steps are computed, not random, and repeat on each run.
    level = level * 0.98 + (((at * 7919 + ((at * at) % 104729)) % 2001) - 1000) / 130
    samples[at] = level
  }
  return samples
}

const wanted = process.argv.slice(2)
for (const file of readdirSync(folder).filter(name => name.endsWith('.json'))) {
  const name = file.slice(0, -5)
  if (wanted.length && !wanted.includes(name)) continue
  const path = join(folder, file)
  const talk = JSON.parse(readFileSync(path, 'utf8'))
  const parts = [room(rate * 0.6)]
  let at = parts[0].length
  const add = samples => {
    parts.push(samples)
    at += samples.length
  }
  const ms = position => Math.round((position / rate) * 1000)
  let speaker
  for (const line of talk.lines) {
    if (line.pause) {
      add(room(Math.round((line.pause / 1000) * rate)))
      continue
    }
    // A change of speaker gets the longer gap.
    if (speaker) add(room(Math.round(rate * (speaker === line.role ? 0.35 : 0.6))))
    speaker = line.role
    line.beginTime = ms(at)
    add(speak(line))
    line.endTime = ms(at)
  }
  add(room(rate))
  // Each part is a view; its whole buffer would bring the trimmed edges back.
  const sound = Buffer.concat(parts.map(part => Buffer.from(part.buffer, part.byteOffset, part.byteLength)))
  const target = join(folder, `${name}.mp3`)
  const raw = ['-f', 's16le', '-ar', `${rate}`, '-ac', '1', '-i', '-']
  run(
    'ffmpeg',
    ['-v', 'error', '-y', ...raw, '-ar', '16000', '-b:a', '16k', '-map_metadata', '-1', target],
    sound,
  )
  // The size is known after encoding.
  Object.assign(talk, { duration: ms(at), size: statSync(target).size })
  writeFileSync(path, JSON.stringify(talk, null, 2) + '\n')
  console.log(
    name,
    `${Math.floor(talk.duration / 60000)}:${String(Math.floor(talk.duration / 1000) % 60).padStart(2, '0')}`,
    talk.size,
  )
}
