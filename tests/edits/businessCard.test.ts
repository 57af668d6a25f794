import { describeEditForms } from './forms'

const cardId = '11019001'

describeEditForms('consultant', [
  {
    name: 'business card',
    route: `/pages/selfCardEdit/selfCardEdit?cardId=${cardId}`,
    field: '个人简介内容',
    isRequired: true,
    request: '/card/api/cards',
    record: `/card/api/cards/${cardId}`,
    at: 'personalIntroContext',
  },
])
