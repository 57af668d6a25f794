/*
 * Checks the sample recordings against the sound files on disk, and the number and name given to a
 * new one.
 */
import { statSync } from 'node:fs'
import { expect, test } from 'vitest'
import { recordedFile, sampleDevices, sampleTalks } from './devices'

test('the files on the devices are as long as the sounds behind them', () => {
  for (const { url, size } of sampleTalks)
    expect(statSync(`backend/assets/sounds/${url.split('/').at(-1)}`).size, url).toBe(size)
})

test('a new recording gets a number and a name of its own', () => {
  const [badge] = sampleDevices
  const file = recordedFile(badge, new Date(2025, 5, 12, 14, 0, 0).getTime())
  expect(badge.files.map(one => one.sn)).not.toContain(file.sn)
  // Three files exist, so this is number 4; 4 % 4 picks the talk of 122 seconds, which began at
  // 13:57:58.
  expect(file.fileName.split('_')[1]).toMatch(/^20250612135\d{3}$/)
  expect(Math.max(...badge.files.map(one => one.endTime))).toBeLessThan(Date.now())
})
