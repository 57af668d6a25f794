/*
 * Builds a page with a row of pictures to swipe through and a line that tells the visitor's role.
 * The presenter also gets a button that posts a JSON message, wrapped in an array, to the parent
 * window.
 */
import { escape, page } from './webPages'

/**
 * Keys are the file names of the pictures, values their captions, in swiping order.
 */
const scenes = { building: '楼栋分布', garden: '中心园林', 'show-flat': '样板间', 'floor-plan': '户型图' }

/** Stands for a sand table. Its presenter can open a viewing room and asks the app to share it. */
export function sandTablePage(title: string, { identity, roomId }: Record<string, string | undefined>) {
  const pictures = Object.entries(scenes).map(
    ([name, label]) =>
      `<figure style="flex:0 0 100%;margin:0;scroll-snap-align:start"><img src="/oss/estate/${name}.png" alt="" style="width:100%;aspect-ratio:4/3;object-fit:cover;border-radius:8px"><figcaption>${label}</figcaption></figure>`,
  )
  // Any other identity, or none, counts as a visitor who browses alone.
  const role =
    identity === 'presenter' ? '您正在主讲' : identity === 'audience' ? '顾问正在为您讲解' : '左右滑动浏览'
  // Without a roomId in the address, the script takes the last six digits of the clock.
  return page(
    title,
    `<section><h1>${escape(title)}</h1><div style="display:flex;gap:8px;overflow-x:auto;scroll-snap-type:x mandatory">${pictures.join('')}</div>
<small>${role}${roomId ? `，房间 ${escape(roomId)}` : ''}</small>
${identity === 'presenter' ? '<button class="main" onclick="invite()">邀请客户同看</button>' : ''}</section>
<script>const roomId=new URLSearchParams(location.search).get('roomId')||String(Date.now()).slice(-6)
function invite(){parent.postMessage([JSON.stringify({event:'shareGuideRoom',data:{roomId,title:document.title,introduce:'顾问邀请您一起在线看房'}})],'*')}</script>`,
  )
}
