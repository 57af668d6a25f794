/** Constant rates, so that a file's length follows from its size, also when it was cut off. */
export const kbpsFor = (rate: number) => (rate <= 12_000 ? 24 : rate <= 24_000 ? 32 : 64)

export const secondsOf = (size: number, kbps: number) => (size * 8) / (kbps * 1000)
