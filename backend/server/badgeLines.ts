/** The second badge line's services answer these requests as the first line's do, and no others. */
const answeredByBoth = [
  '/ai-voice/permission',
  '/ai-voice/sysConfig',
  '/ai-voice/app/virtually/visit/start/reception/check',
  '/ai-voice/app/visit/:id',
  '/ai-voice/app/visit/card/data',
  '/ai-voice/app/audio/info',
  '/ai-voice/app/audio/text',
  '/ai-voice/app/audio/card',
  '/ai-voice/app/audio/asr',
  '/ai-voice/audio/nlp/speech:hitList',
  '/ai-voice/model/rule-map',
  '/ai-voice/model/detail/by-speech-id',
  '/ai-voice/model/release/v2/check',
  '/ai-voice/visit/special',
  '/ai-voice/visit-score/find/config',
  '/ai-voice/visit-score/card/info',
  '/ai-voice/visit-score/card/detail/info',
  '/ai-voice/visit-score/card/diagnosis',
  '/ai-voice/visit-score/card/flow/list',
  '/ai-voice/visit-score/card/label/detail',
  '/ai-voice/visit-score/card/reset',
  '/ai-voice/visit-score/card/selling-point-reach',
  '/ai-voice/visit-score/card/selling-point-reach-record',
  '/vorane-audio/app/note/search',
  '/vorane-audio/app/note/search-text',
]

/**
 * Gives the second line's path for a shared request, or undefined for others.
 * `/ai-voice/permission` becomes `/lunex-ai-voice/permission`, while
 * `/vorane-audio/app/note/search` loses its prefix and becomes `/lunex-audio/app/note/search`. The
 * comparison is exact, so a path with a parameter must come as the route is written, with `:id`
 * and not a value.
 */
export const secondLinePath = (path: string) =>
  answeredByBoth.includes(path) ? path.replace(/^\/(vorane-)?/, '/lunex-') : undefined
