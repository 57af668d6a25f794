export const VisitStatus = { pending: 0, waiting: 1, receiving: 2, done: 3 } as const

type Status = number | string | null | undefined

const tags: Record<string, { text: string; theme: string } | undefined> = {
  0: { text: '待处理', theme: 'orange' },
  1: { text: '待接待', theme: 'blue' },
  2: { text: '接待中', theme: 'green' },
  3: { text: '已完成', theme: 'gray' },
  4: { text: '已关闭', theme: 'gray' },
  5: { text: '已归档', theme: 'gray' },
}

/** The props of a status's `QvTag`. */
export const visitStatusTag = (status: Status) => tags[String(status)]

export const isOpenVisit = (status: Status) => ['0', '1', '2'].includes(String(status))

export const isClosedVisit = (status: Status) => Number(status) >= VisitStatus.done

export const visitorName = ({ remarkName, phone }: { remarkName?: string; phone?: string }) =>
  remarkName || `客户${(phone ?? '').slice(-4)}`
