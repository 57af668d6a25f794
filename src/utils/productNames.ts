const products: Record<string, string> = {
  aivoice: '智能工牌',
  panke: '盘客',
  third: '案场助手',
  follow: '跟进',
  'customer-edit': '手动编辑',
  visit: '来访登记',
}

/** The product that left a trace on a record. */
export const productType = (trace: unknown) =>
  Object.hasOwn(products, String(trace)) ? products[String(trace)] : ''

/** Source codes of the modules as the servers count them. */
export const moduleSourceCodes = { all: '', panke: 12, card: 5, lunexCard: 33, flow: 14 } as const
