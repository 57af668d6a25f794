/*
 * Keeps the comments of all customers in one list, newest first. New ones go to the front, so
 * filtering by customer needs no sorting.
 */
import { type Customer, customers } from './customers'
import { dayAt, stamp } from './time'

/** What a colleague wrote on a customer, or on one field of the profile. */
export interface Comment {
  id: string
  vorId: string
  userId: string
  /** Markdown. */
  text: string
  targetId: string
  targetName: string
  time: string
}

const all: Comment[] = [
  {
    id: '96001',
    vorId: '10100001',
    userId: '9002',
    text: '客户两次都问了付款节奏，老房挂牌后再约一次，意向可以上调。',
    targetId: '201',
    targetName: '意向等级',
    time: dayAt(-1, '18:20'),
  },
  {
    id: '96002',
    vorId: '10100001',
    userId: '9002',
    text: '周末带孩子来看学校，提前准备学区资料。',
    targetId: '',
    targetName: '',
    time: dayAt(-3, '10:05'),
  },
]
/**
 * Continues from the highest sample id; the next comment gets "96003".
 */
let newest = 96002

export const comments = {
  /** Newest first. */
  ofCustomer: ({ vorId }: Customer) => all.filter(comment => comment.vorId === vorId),
  find: (id: unknown) => all.find(comment => comment.id === String(id)),
  add: ({ vorId }: Customer, comment: Pick<Comment, 'userId' | 'text' | 'targetId' | 'targetName'>) =>
    void all.unshift({ ...comment, vorId, id: String(++newest), time: stamp() }),
  // Needs the very object that `find` or `ofCustomer` returned, since it is looked up by identity.
  remove: (comment: Comment) => void all.splice(all.indexOf(comment), 1),
}

customers.onMerge((from, into) => {
  // Only the owner changes, not the position, so the joined comments are still newest first.
  for (const comment of all) if (comment.vorId === from.vorId) comment.vorId = into.vorId
})
