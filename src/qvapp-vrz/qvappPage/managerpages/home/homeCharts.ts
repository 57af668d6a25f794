/** The workbench's charts. Their figures are fixed samples: no service supplies them. */
const ring = (color: string) => ({
  color: [color, '#E8EBF3'],
  title: {
    text: '80.0%',
    subtext: '完成率',
    left: 'center',
    top: '35%',
    itemGap: 4,
    textStyle: { fontSize: 20, fontWeight: 'bold' },
    subtextStyle: { fontSize: 12 },
  },
  series: [
    {
      type: 'pie',
      radius: ['60%', '100%'],
      emphasis: { scale: false },
      label: { show: false },
      labelLine: { show: false },
      itemStyle: { borderColor: '#fff', borderWidth: 1 },
      data: [8, 2],
    },
  ],
})

/**
 * Turns the named values into funnel stages. On the scale from 0 to 100 the widths run from 20% to
 * 100%, so a value of 20 is drawn 36% wide and the name inside keeps some room.
 */
const funnel = (color: string[], values: Record<string, number>) => ({
  color,
  series: [
    {
      type: 'funnel',
      left: 0,
      top: 0,
      bottom: 0,
      width: '100%',
      min: 0,
      max: 100,
      minSize: '20%',
      maxSize: '100%',
      gap: 2,
      label: {
        position: 'inside',
        color: '#fff',
        fontSize: 11,
        textBorderColor: 'inherit',
        textBorderWidth: 2,
      },
      data: Object.entries(values).map(([name, value]) => ({ name, value })),
    },
  ],
})

/**
 * The figures have to agree with the fixed 80.0% and the 8 to 2 split in `ring`: 1600 of 2000 and
 * 2400 of 3000 are both 80%. Changing a figure here does not change the chart.
 */
export const rings = [
  { option: ring('#2F60F1'), figures: { 本周目标销售额: '2000w', 本周实际销售额: '1600w' } },
  { option: ring('#16A6A0'), figures: { 本月目标销售额: '3000w', 本月实际销售额: '2400w' } },
]

/**
 * The colours are matched to the stages by position, so a new stage needs a colour of its own:
 * four for the first funnel, five for the second.
 */
export const funnels = {
  潜客转化率: funnel(['#2F60F1', '#4672F3', '#5C83F4', '#7294F6'], {
    孵化中的潜客: 80,
    潜客公海: 60,
    跟进中: 40,
    已转化: 20,
  }),
  案场客户转化率: funnel(['#0E8F8A', '#16A09A', '#22AEA8', '#32B8B2', '#45C0BB'], {
    未到访: 100,
    已到访: 80,
    已认筹: 60,
    已认购: 40,
    已签约: 20,
  }),
}
