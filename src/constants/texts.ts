/** The second line of an empty view whose period, tabs or filters can be changed. */
export const noMatchHint = '所选条件下没有记录，可切换条件后查看'
