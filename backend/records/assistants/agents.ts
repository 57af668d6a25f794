/*
 * Defines the assistants on offer, with their greetings, suggested questions and selectable
 * options, as fixed data. Small helpers expand compact tables into the shapes the client type
 * expects: prompts turns groups of phrases into numbered entries, and choices turns names with
 * descriptions into options.
 */
import type { AssistantAgent } from '../../../src/api/aiAgentApi'

/**
 * Numbering runs on across groups and does not restart: for id '6', the five phrases of the first
 * group become 601 to 605 and the next group starts at 606. Inserting a phrase shifts the ids
 * after it.
 */
const prompts = (id: string, groups: Record<string, string[]>) =>
  Object.entries(groups)
    .flatMap(([group, aliases]) => aliases.map(alias => ({ group, alias })))
    .map((prompt, index) => ({ ...prompt, promptId: `${id}0${index + 1}` }))

/**
 * The value equals the visible name, so a chosen option can be put into a sentence unchanged.
 */
const choices = (described: Record<string, string>) =>
  Object.entries(described).map(([name, description]) => ({ name, value: name, description }))

const picture = (name: string) => `/oss/vazaviv/vorane/entrance-${name}.png`

/**
 * The variables tone and points are looked up by these exact names when the wording is composed in
 * answers.ts, so renaming one makes its default text appear instead.
 */
export const agents: AssistantAgent[] = [
  {
    id: '6',
    module: 'common',
    moduleName: '通用推理模型',
    name: 'DeepSeek满血版',
    avatar: picture('agent'),
    openingDialogue: '你好，我可以帮你分析客户、查项目资料、写跟进话术。想从哪里开始？',
    recommendQuestions: ['哪些客户值得优先跟进？', '看看我的客户意向分布', '118㎡ 户型有什么亮点？'],
    recommendPrompts: prompts('6', {
      客户分析: [
        '哪些客户值得优先跟进？',
        '看看我的客户意向分布',
        '最近的来访趋势如何？',
        '最近有哪些接待录音？',
        '总结最近的来访',
      ],
      写话术: ['写一段邀约复访的话术'],
    }),
  },
  {
    id: '1',
    module: 'customer',
    moduleName: '客户',
    name: '客户小助理',
    recommendQuestions: ['哪些客户值得优先跟进？', '最近有哪些接待录音？'],
    recommendPrompts: prompts('1', { 客户分析: ['看看我的客户意向分布', '总结最近的来访'] }),
  },
  {
    id: '2',
    module: 'resource',
    moduleName: '项目知识库',
    name: '销讲助理',
    avatar: picture('library'),
    openingDialogue: '你好，我读过项目知识库里的全部资料，户型、价格和配套都可以问我。',
    recommendQuestions: ['118㎡ 户型有什么亮点？', '付款政策有哪些？', '周边有哪些学区配套？'],
  },
  {
    id: '3',
    module: 'redBook',
    moduleName: '内容营销',
    name: '内容助理',
    avatar: picture('essay'),
    openingDialogue: '你好，选好语气和卖点，我来帮你写文案。',
    recommendQuestions: ['写一条样板间开放的朋友圈文案'],
    recommendPrompts: prompts('3', { 写文案: ['写一条样板间开放的朋友圈文案', '写一段邀约复访的话术'] }),
    promptOptions: [
      {
        variable: 'tone',
        label: '语气',
        format: 'single',
        values: choices({ 亲切: '像朋友聊天', 专业: '用数据和事实说话', 活泼: '适合社交平台' }),
      },
      {
        variable: 'points',
        label: '卖点',
        format: 'multiple',
        values: choices({
          采光: '南向大面宽',
          学区: '步行可达的小学',
          地铁: '步行约八分钟',
          湖景: '紧邻云栖湖',
        }),
      },
    ],
  },
  {
    id: '4',
    module: 'agent_ai_portrait_assistant',
    moduleName: '超级画像',
    name: '画像助理',
    avatar: picture('staff'),
    openingDialogue: '你好，我可以根据客户画像，分析需求、抗性和下一步的跟进方向。',
    recommendQuestions: ['客户最关注什么？', '最近有哪些接待录音？'],
  },
]
