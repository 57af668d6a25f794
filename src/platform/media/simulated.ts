/** Pictures to choose from, for people who try the app on a computer without any. */
import { chooseAction } from '../dialogs'
import { simulate } from '../phone'

type Pen = CanvasRenderingContext2D
const width = 1200
const height = 900

const box = (pen: Pen, colour: string, x: number, y: number, w: number, h: number) => {
  pen.fillStyle = colour
  pen.fillRect(x, y, w, h)
}

function drawTowers(pen: Pen) {
  const sky = pen.createLinearGradient(0, 0, 0, height)
  sky.addColorStop(0, '#9cc8f5')
  sky.addColorStop(1, '#eef6ff')
  pen.fillStyle = sky
  pen.fillRect(0, 0, width, height)
  for (const [x, top, colour] of [
    [140, 240, '#d9cdbb'],
    [480, 120, '#efe6d8'],
    [820, 300, '#cfc0aa'],
  ] as const) {
    box(pen, colour, x, top, 240, height - top)
    for (let y = top + 30; y < 760; y += 46)
      for (let window = 0; window < 4; window++) box(pen, '#7f9cb8', x + 22 + window * 54, y, 34, 26)
  }
  box(pen, '#8fb478', 0, 800, width, 100)
}

function drawPlan(pen: Pen) {
  box(pen, '#ffffff', 0, 0, width, height)
  pen.lineWidth = 12
  pen.strokeStyle = '#3b4656'
  pen.font = '40px sans-serif'
  pen.textAlign = 'center'
  for (const [name, x, y, w, h] of [
    ['主卧', 120, 100, 340, 330],
    ['次卧', 460, 100, 280, 330],
    ['书房', 740, 100, 340, 330],
    ['客厅', 120, 430, 620, 370],
    ['厨房', 740, 430, 340, 180],
    ['卫生间', 740, 610, 340, 190],
  ] as const) {
    pen.strokeRect(x, y, w, h)
    pen.fillStyle = '#3b4656'
    pen.fillText(name, x + w / 2, y + h / 2 + 14)
  }
}

const samples = [
  { name: '楼盘外观.jpg', draw: drawTowers },
  { name: '户型图.jpg', draw: drawPlan },
]

async function drawn({ name, draw }: (typeof samples)[number]) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  draw(canvas.getContext('2d')!)
  const picture = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.9))
  return new File([picture!], name, { type: 'image/jpeg' })
}

simulate('samplePictures', {
  async choose(): Promise<File[] | undefined> {
    const items = ['从相册选择', ...samples.map(({ name }) => `示例图片：${name.replace('.jpg', '')}`)]
    const chosen = await chooseAction(items)
    return chosen ? [await drawn(samples[chosen - 1])] : undefined
  },
})
