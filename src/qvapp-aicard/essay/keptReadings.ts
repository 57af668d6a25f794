import { phoneFacts } from '@/platform/storage'

interface Reading {
  essayId: string
  /** '' while the recorder has the file. */
  path: string
  seconds: number
}

const key = 'essayReadings'
const stored = () => phoneFacts.get<(Reading & { userId: string })[]>(key) ?? []

/** The user's readings that are not submitted yet. They outlive a reload and a sign-out. */
export function keptReadings(userId: string) {
  const drop = (essayId: string) =>
    phoneFacts.set(
      key,
      stored().filter(one => one.userId !== userId || one.essayId !== essayId),
    )
  return {
    list: (): Reading[] => stored().filter(one => one.userId === userId),
    drop,
    keep(reading: Reading) {
      drop(reading.essayId)
      phoneFacts.set(key, [...stored(), { ...reading, userId }])
    },
  }
}
