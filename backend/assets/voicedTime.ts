/** How long an MP3 is, and how much of it is sound, as the heads of its frames tell: nothing is decoded. */
const speeds = {
  mpeg1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  mpeg2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
}
const rates = [44_100, 48_000, 32_000]

export function voicedTime(bytes: Uint8Array) {
  let seconds = 0
  let voiced = 0
  for (let at = 0; at + 8 < bytes.length;) {
    const version = (bytes[at + 1] >> 3) & 3
    const isMpeg1 = version === 3
    const isFrame = bytes[at] === 0xff && (bytes[at + 1] & 0xe6) === 0xe2 && version !== 1
    const kbps = (isMpeg1 ? speeds.mpeg1 : speeds.mpeg2)[bytes[at + 2] >> 4]
    const rate = rates[(bytes[at + 2] >> 2) & 3] / (isMpeg1 ? 1 : version === 2 ? 2 : 4)
    if (!isFrame || !kbps || !rate) {
      at++
      continue
    }
    const samples = isMpeg1 ? 1152 : 576
    // The length of the frame's first part of sound, 12 bits behind the head; 0 in silence.
    const bit = 32 + (isMpeg1 ? 18 : 9)
    const word =
      (bytes[at + (bit >> 3)] << 16) | (bytes[at + (bit >> 3) + 1] << 8) | bytes[at + (bit >> 3) + 2]
    const isVoiced = ((word >> (12 - (bit & 7))) & 0xfff) > 0
    seconds += samples / rate
    if (isVoiced) voiced += samples / rate
    at += Math.floor(((samples / 8) * kbps * 1000) / rate) + ((bytes[at + 2] >> 1) & 1)
  }
  return { seconds, voiced }
}
