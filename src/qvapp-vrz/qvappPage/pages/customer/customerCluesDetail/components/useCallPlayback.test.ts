/*
 * Checks that a call recording plays from its signed address, whether the server sends that
 * address plain or encoded as a whole.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useCallPlayback } from './useCallPlayback'

/**
 * The escapes %2B and %3D belong to the signature. Decoding the plain address would turn them into
 * + and =, so it must reach the player unchanged.
 */
const signed = 'https://files.test/a.mp3?Signature=ab%2Bc%3D'

it.each([signed, encodeURIComponent(signed)])('plays the recording at %s', async address => {
  const { sound, restore } = standInPlayer()
  onTestFinished(restore)
  answerWith({ '/voice/getRecordUrl': address })
  await mountSetup(useCallPlayback).result.playAudio('5')
  expect(sound).toMatchObject({ src: signed, runs: true })
})
