/*
 * Keeps a personal list of quick phrases for follow-up notes. All routes go through phrasesOf,
 * which fills the list at first use and hands out the stored array itself, so pushing, splicing
 * and sorting it change the store directly.
 */
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'

type Phrase = { id: string; content: string }

const samples = [
  '客户对户型满意，回去和家人商量后再约时间复访。',
  '电话未接通，已发微信留言，明天上午再联系。',
  '客户关注首付和月供，已发送贷款测算。',
  '已约本周末带家人看样板间。',
]
const mostPhrases = 15
/**
 * The counter is shared by all users and raised before use, so the first phrase made from a fresh
 * store gets id '5801'.
 */
const store = keep('quick phrases', () => ({ lastId: 5800, byUser: new Map<string, Phrase[]>() }))
const phrase = (content: string): Phrase => ({ id: String(++store.lastId), content })

function phrasesOf({ user }: Call) {
  // Samples are copied into new phrases with ids of their own, so one user's edits don't reach
  // another. A list emptied by deleting stays empty, as its key still exists.
  if (!store.byUser.has(user.id)) store.byUser.set(user.id, samples.map(phrase))
  return store.byUser.get(user.id)!
}
/**
 * Searches the caller's own list and returns the stored object, which update assigns to and delete
 * locates by identity.
 */
const requirePhrase = (call: Call) =>
  phrasesOf(call).find(({ id }) => id === call.body.id) ?? refuse('400', '快捷用语不存在')
const requireContent = ({ body }: Call) =>
  String(body.content ?? '').trim() || refuse('400', '请输入快捷用语')

export default defineService({
  'GET /vazaviv-crm/crm/follow-quick-phrase/v1/list': phrasesOf,
  'POST /vazaviv-crm/crm/follow-quick-phrase/v1/add': call => {
    if (phrasesOf(call).length >= mostPhrases) refuse('400', `最多添加${mostPhrases}条快捷用语`)
    // The content is checked before `phrase` runs, so blank text uses up no id.
    const added = phrase(requireContent(call))
    phrasesOf(call).push(added)
    return added
  },
  'POST /vazaviv-crm/crm/follow-quick-phrase/v1/update': call =>
    void (requirePhrase(call).content = requireContent(call)),
  'POST /vazaviv-crm/crm/follow-quick-phrase/v1/delete': call =>
    void phrasesOf(call).splice(phrasesOf(call).indexOf(requirePhrase(call)), 1),
  'POST /vazaviv-crm/crm/follow-quick-phrase/v1/sort': call => {
    const ids: string[] = call.body.ids ?? []
    // Ids missing from the request get index -1 and move to the front: sorting 5801, 5802, 5803 by
    // ['5803', '5801'] gives 5802, 5803, 5801.
    phrasesOf(call).sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))
  },
})
