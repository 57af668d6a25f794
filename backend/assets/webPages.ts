/*
 * Builds complete HTML pages as strings for display inside the app. page() supplies the shared
 * frame, styles and a send() function, and the other builders fill in a body. Messages go from a
 * button through send() to the parent window, as an action with its payload. The summary and coach
 * pages also post JSON to their own address and take an answer with code '0' as success; a failed
 * request is turned into an answer with a message, so both cases end in the same check.
 */
import { articleOf } from './articles'

/** Sample web pages for the app's web views: documents, and a page that sends every message that the app hears. */
export const escape = (text: string) => text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)

/** A page with nothing but a title and one block. */
export const blockResponse = (title: string, body: string) =>
  htmlResponse(page(title, `<section><h1>${escape(title)}</h1>${body}</section>`))

/** A response that a browser shows as a page. */
export const htmlResponse = (text: string) =>
  new Response(text, { headers: { 'content-type': 'text/html; charset=utf-8' } })

/**
 * The title is escaped here, but the body goes in as markup, so a caller must escape the plain
 * text that it puts there. send() is defined after the body: handlers and functions that run later
 * can call it, while a script in the body that called it at once would fail. It posts to the
 * parent window, which is the page itself when nothing embeds it.
 */
export const page = (title: string, body: string) => `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1,viewport-fit=cover">
<title>${escape(title)}</title>
<style>
:root{font:15px/1.75 -apple-system,"PingFang SC","Noto Sans CJK SC","Noto Sans SC",sans-serif;color:#4c545c}
body{margin:0;padding:20px 16px calc(32px + env(safe-area-inset-bottom));background:#f5f6fa}
h1{font-size:20px;line-height:1.4;color:#1d2541;margin:0 0 12px}h2{font-size:16px;color:#1d2541;margin:20px 0 4px}p{margin:0 0 10px}
section{background:#fff;border-radius:12px;padding:16px;margin-bottom:12px}
button,textarea{font:inherit}button{display:block;width:100%;height:44px;margin:8px 0 0;border:0;border-radius:22px;background:#f0f5ff;color:#0c5eff}
button.main{background:#0c5eff;color:#fff}textarea{box-sizing:border-box;width:100%;min-height:220px;padding:12px;border:1px solid #e9edf2;border-radius:8px;color:#1d2541}
small{color:#959faa;word-break:break-all}
</style></head><body>${body}
<script>const send=(action,payload)=>parent.postMessage({action,payload},'*')</script></body></html>`

/**
 * Keyed by the name that documentPage() receives. Each entry starts with the title, followed by
 * any number of pairs of heading and text, which become the sections of the page in this order.
 */
const documents: Record<string, [title: string, ...parts: [string, string][]]> = {
  service: [
    '服务协议',
    [
      '服务内容',
      '本应用为案场销售人员提供客户管理、接待录音、跟进与协作功能。示例项目中的客户、录音和数据均为虚构。',
    ],
    ['账号使用', '账号仅限本人使用。请妥善保管登录验证码与密码，离职或转岗后由管理员停用账号。'],
    ['录音与告知', '开始录音前，应按照项目要求告知客户并取得同意；客户不同意时不得录音。'],
    ['数据归属', '客户资料归所在项目所有，未经授权不得导出、转发或用于其他用途。'],
  ],
  privacy: [
    '隐私协议',
    ['我们收集什么', '登录手机号、设备标识、您主动上传的录音与图片，以及为排查故障所需的操作记录。'],
    ['权限的使用', '麦克风用于录音，相机用于扫码和拍照，蓝牙用于连接工牌。每项权限只在使用对应功能时申请。'],
    ['保存与删除', '注销账号后，个人资料将被删除；依照法律需要保留的记录除外。'],
  ],
  voiceprint: [
    '声纹采集规则',
    ['用途', '声纹仅用于在接待录音中区分您与客户的声音，不用于身份认证。'],
    ['撤回', '您可以随时在“我的声纹”中撤回授权，撤回后已生成的声纹模板会被删除。'],
  ],
  help: [
    '帮助中心',
    [
      '第一次使用',
      '在“工牌”里绑定录音工牌，开始接待时会自动录音；接待结束后，录音和总结出现在客户的时间线上。',
    ],
    ['切换项目', '点击左上角头像，再点项目名称，可以在有权限的项目之间切换。'],
    ['找不到录音', '确认工牌有电并靠近手机。录音会在联网后自动上传，退出登录也不会丢失。'],
  ],
  campaign: [
    '玩法攻略',
    ['怎样算达标', '当天用工牌录下至少两次接待，每次不少于十分钟，次日零点后计入挑战天数。'],
    ['小窍门', '接待前确认工牌有电；离开案场前打开应用，让录音及时上传。'],
  ],
  '个人账号数据授权协议.html': [
    '个人账号数据授权协议',
    ['授权内容', '您授权本应用使用您填写的明源云客账号，代您登记来访并回填客户画像。'],
    ['账号安全', '密码加密保存，仅用于上述操作；您可以随时修改或删除授权。'],
  ],
  confidentiality: ['保密协议', ['保密范围', '客户画像、预测结果和接待记录属于项目保密信息，请勿截图外传。']],
}

/**
 * A known name shows its document. Any other name becomes the title itself, above the parts that
 * articleOf() has for it, or above a single note if it has none. So the function returns a page
 * for an unknown name too, and a caller can't tell from the result that the document is missing.
 */
export function documentPage(name: string) {
  const [title, ...parts] = documents[name] ?? [
    name,
    ...(articleOf(name) ?? [['说明', '真实项目中，这里显示上传的文档。']]),
  ]
  return page(
    title,
    `<section><h1>${escape(title)}</h1>${parts.map(([head, text]) => `<h2>${head}</h2><p>${escape(text)}</p>`).join('')}</section>`,
  )
}

/** Edits a summary, keeps it and tells the app about it. */
export const summaryPage = ({ id, question, reply }: { id: string; question: string; reply: string }) =>
  page(
    question,
    `<section><h1>${escape(question)}</h1><textarea id="text" style="min-height:60vh">${escape(reply)}</textarea>
<button class="main" onclick="save(this)">保存</button><small id="problem"></small></section>
<script>async function save(button){
const content=document.getElementById('text').value
button.disabled=true
const answer=await fetch(location.href,{method:'POST',headers:{'content-type':'application/json'},body:JSON.stringify({content})}).then(got=>got.json(),()=>({msg:'网络异常，请重试'}))
button.disabled=false
if(answer.code!=='0')return document.getElementById('problem').textContent=answer.msg
send('summaryUpdate',{id:'${escape(id)}',content});send('close')}</script>`,
  )

/** Stands for the shared form of an online table. */
export const formPage = () => {
  const field = (label: string, input: string) => `<h2>${label}</h2>${input}`
  // Inline, and shared by the inputs and the select, because the common styles of page() cover
  // buttons and text areas but not these two.
  const style =
    'style="box-sizing:border-box;width:100%;height:44px;padding:0 12px;border:1px solid #e9edf2;border-radius:8px;font:inherit;background:#fff"'
  const levels = ['已认购', '考虑中', '已流失'].map(text => `<option>${text}</option>`).join('')
  // Submitting sends nothing: the handler stops the browser's own request and replaces the content
  // of the form with a thank-you line. The browser still insists on the customer's name first,
  // because that input is required.
  return page(
    '转化登记',
    `<section><h1>转化登记</h1><form onsubmit="event.preventDefault();this.innerHTML='<p>已提交，感谢填写。</p>'">
${field('客户姓名', `<input required ${style}>`)}${field('转化情况', `<select ${style}>${levels}</select>`)}${field('说明', `<input ${style}>`)}
<button class="main" style="margin-top:20px">提交</button></form></section>`,
  )
}

/** Any other page: shows where it was opened, and has a button for each message. */
export function samplePage(address: URL) {
  const picture = `${address.origin}/oss/project/cover.png`
  // Each row becomes one button: its label, the action that send() posts and the payload that goes
  // with it. goPage appears twice, once with a target and once with an empty payload, so that both
  // forms of the message can be tried. The addresses build on the origin of the page, so they lead
  // back to the same server.
  const actions: [label: string, action: string, payload: Record<string, unknown>][] = [
    ['打开客户列表', 'goPage', { item: { name: '客户', path: '/qvapp-customer/customer/index' } }],
    ['打开本页的入口', 'goPage', {}],
    [
      '分享到聊天',
      'share',
      {
        shareConfig: { url: address.href, title: '云栖雅苑', summary: '三房样板间开放中', imageUrl: picture },
      },
    ],
    ['复制链接', 'copyLink', { url: address.origin }],
    ['下载文件', 'downloadFile', { url: `${address.origin}/file/storage/70000005` }],
    ['保存图片', 'saveImage', { url: picture }],
    ['告诉应用总结已更新', 'summaryUpdate', { id: '1', content: '客户关注采光' }],
    ['读取屏幕边距', 'requestSafeArea', {}],
    ['关闭页面', 'close', {}],
  ]
  // The handler stands in single quotes and the payload is JSON full of double ones, so the
  // payload is escaped for HTML. The browser decodes it before it runs the handler: {"id":"1"} is
  // written with &#34; and arrives as a plain object literal. An apostrophe in the address becomes
  // &#39; and can't end the attribute early.
  const buttons = actions.map(
    ([label, action, payload]) =>
      `<button onclick='send("${action}",${escape(JSON.stringify(payload))})'>${label}</button>`,
  )
  // The listener adds each message that reaches this window to the small text at the bottom, which
  // makes the app's replies, such as one to requestSafeArea, visible on the page.
  return page(
    '示例网页',
    `<section><h1>示例网页</h1><p>真实项目中，这里是由服务端配置的网页。</p><small>${escape(address.pathname)}</small>${buttons.join('')}<p><small id="heard"></small></p></section>
<script>addEventListener('message',event=>{document.getElementById('heard').textContent+=event.data.action+' '+JSON.stringify(event.data.payload)+' '})</script>`,
  )
}

/** For a link that was used already. */
export const coachEndPage = () =>
  page(
    '陪练已结束',
    `<section><h1>陪练已结束</h1><p>请返回陪练记录，重新点击“开始陪练”。</p>
<button class="main" onclick="history.back()">返回陪练记录</button></section>`,
  )

/** Stands for the AI coach: one question of a customer, and a score for the reply. */
export const coachPage = (question: string, code: string) =>
  page(
    'AI陪练',
    `<section><h2 style="margin-top:0">客户</h2><p>${escape(question)}</p><textarea id="reply" aria-label="你的回答" placeholder="你会怎么回答？"></textarea>
<button class="main" onclick="score(this)">提交评分</button><h2 id="result"></h2></section>
<script>async function score(button){
button.disabled=true
const body=JSON.stringify({code:'${code}',reply:document.getElementById('reply').value})
const answer=await fetch(location.pathname,{method:'POST',headers:{'content-type':'application/json'},body}).then(got=>got.json(),()=>({msg:'网络异常，请重试'}))
button.disabled=false
if(answer.code==='0'){button.textContent='返回陪练记录';button.onclick=()=>history.back()}
document.getElementById('result').textContent=answer.code==='0'?answer.data.score+'分。'+answer.data.comment:answer.msg}</script>`,
  )
