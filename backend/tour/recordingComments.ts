import type { Tour } from '../tour'
import { oddRecordings } from '../world/oddRecordings'

const commented = { id: '701000012', sourceType: 1, sourceTypeId: '701000012' }
const note = (name: keyof typeof oddRecordings) => ({
  id: oddRecordings[name].id,
  sourceType: 'recording-center',
})
const session = (sessionId: string) => ({ targetUserId: '9001', sessionId })

/** Comments, checks and the special kinds of recordings. */
export default {
  'pages/voice-detail/index': [
    // The sentence on which the manager has commented: its comments open at once.
    { query: { ...commented, beginTime: 193_619 }, as: 'manager', shows: '这句答得好' },
    { query: note('meeting'), as: 'manager', shows: '会议录音' },
    { query: note('brokenNote'), shows: '重新转写' },
    { query: note('waitingNote'), shows: '录音待转写' },
    { query: note('meeting'), shows: '暂无权限查看该录音' },
    { query: session('490001'), as: 'manager', shows: '许诺的盘销笔记' },
    { query: session('1'), as: 'manager', shows: '盘销记录不存在' },
  ],
} satisfies Tour
