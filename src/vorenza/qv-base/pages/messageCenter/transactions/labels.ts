/**
 * Display words for kinds of transaction, looked up by number, and approval states, looked up by
 * list position.
 */
export const kindWords: Record<number, string | undefined> = { 40: '认筹', 50: '认购', 60: '签约' }

/** By `auditingStatus`. */
export const approvalStates = [
  { text: '审核中', color: '#F59A24' },
  { text: '已通过', color: '#70B604' },
  { text: '未通过', color: '#D9011A' },
  { text: '已撤销', color: '#86858b' },
]
