/** The stages that an AI report can be written for, as dictionary entries. */
export const reportCategories = [
  { dictName: '蓄客期', dictCode: 'ACCUMULATION', dictValue: '蓄客期', sortOrder: 1, status: 1 },
  { dictName: '开盘期', dictCode: 'OPENING', dictValue: '开盘期', sortOrder: 2, status: 1 },
  { dictName: '持销期', dictCode: 'CONTINUOUS', dictValue: '持销期', sortOrder: 3, status: 1 },
  { dictName: '尾盘期', dictCode: 'CLOSING', dictValue: '尾盘期', sortOrder: 4, status: 0 },
]
