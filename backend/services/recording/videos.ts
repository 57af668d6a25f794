/*
 * Plays back the office cameras from one short film. A playback request checks the device and the
 * time span, stores the span in seconds under a new id and returns an address containing that id.
 * The playlist route looks the id up and repeats the film until the span is covered. Closing a
 * stream removes its id, after which its playlist answers 404.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defineService, refuse } from '#backend/server/service'
import { keep } from '#backend/server/kept'
import { msOf } from '#backend/world/time'

/** The cameras of the sales office: all of them see the same ten seconds, over and over. */
const film = (type: string) =>
  new Uint8Array(readFileSync(join(import.meta.dirname, `../../assets/films/sales-office.${type}`)))
/**
 * Seconds in one piece. The playlist announces this length for each piece, so it has to change
 * together with the film files.
 */
const filmLength = 10
const devices = [
  { deviceId: '61001', deviceName: '沙盘区' },
  { deviceId: '61002', deviceName: '洽谈区' },
  { deviceId: '61003', deviceName: '样板间' },
]
/** Open streams and their length in seconds. */
const streams = keep('camera streams', () => new Map<string, number>())

/**
 * Rounds up to whole films: 25 seconds give three pieces, which play for 30.
 */
function playlist(seconds: number) {
  // Each repeat starts the film's timestamps afresh, and the discontinuity tag tells the player to
  // expect that.
  const pieces = Array.from({ length: Math.ceil(seconds / filmLength) }, () => [
    '#EXT-X-DISCONTINUITY',
    `#EXTINF:${filmLength}.0,`,
    '/local-backend/camera/film',
  ])
  // slice(1) drops the tag before the first piece, where nothing has been interrupted yet.
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:3',
    '#EXT-X-PLAYLIST-TYPE:VOD',
    `#EXT-X-TARGETDURATION:${filmLength}`,
    ...pieces.flat().slice(1),
    '#EXT-X-ENDLIST',
  ].join('\n')
}

export default defineService({
  'GET /template-center/app/v2/api/video/supported-devices': () => devices,
  'POST /template-center/app/v2/api/video/playback': ({ body, origin }) => {
    if (!devices.some(({ deviceId }) => deviceId === String(body.deviceId)))
      refuse('3122500', '点位设备已下线')
    const seconds = (msOf(body.endTime) - msOf(body.startTime)) / 1000
    // Written as a negation so that NaN is refused along with zero and negative spans.
    if (!(seconds > 0)) refuse('400', '该时段没有视频')
    // Two streams opened in the same millisecond still differ, because the first has made the map
    // one larger.
    const id = String(Date.now() + streams.size)
    streams.set(id, seconds)
    return `${origin}/local-backend/camera/${id}.live.flv`
  },
  'POST /template-center/app/v2/api/video/speed': () => undefined,
  'POST /template-center/app/v2/api/video/close': ({ body }) => {
    // The player may send either form of the address; the digits in both are the key of the
    // stream.
    streams.delete(/(\d+)(?:\.live\.flv|\/hls\.m3u8)/.exec(String(body.url))?.[1] ?? '')
  },
  'GET /local-backend/camera/:stream/hls.m3u8': ({ params }) =>
    new Response(playlist(streams.get(params.stream) ?? refuse('404', '视频已关闭', { status: 404 })), {
      headers: { 'content-type': 'application/vnd.apple.mpegurl' },
    }),
  'GET /local-backend/camera/film': () =>
    new Response(film('mpegts'), {
      headers: { 'content-type': 'video/mp2t', 'cache-control': 'max-age=86400' },
    }),
  'GET /local-backend/documents/show-flat.mp4': () =>
    new Response(film('mp4'), { headers: { 'content-type': 'video/mp4' } }),
})
