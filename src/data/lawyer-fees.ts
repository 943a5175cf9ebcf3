/** The guidance price of one figure: the per cent of each band, and the least that an amount in the first band pays. */
interface Figure {
  percents: number[]
  minimum?: number
}

export interface LawyerFees {
  /** The guidance price of an hour. */
  hourly: string
  /** The upper bounds of all bands but the last, in units of 10,000 yuan. */
  bounds: number[]
  /** One figure, or the low and the high end of a range. */
  figures: Figure[]
  /** A major case multiplies each figure: before it is rounded ("fivefold") or after (a number). Or a text takes the figure's place. */
  major?: 'fivefold' | number | '无'
  /** The texts for amounts below, or not above, a bound in yuan: for a usual case and for a major one. */
  small?: { below?: number; upTo?: number; usual: string; major: string }
}

/** The provinces in the order in which they are offered. */
export const lawyerFees: Record<string, LawyerFees> = {
  北京: { hourly: '100-3000', bounds: [10, 100, 1000], figures: [{ percents: [10, 6, 4, 2], minimum: 3000 }], major: 'fivefold' },
  上海: {
    hourly: '200-3000',
    bounds: [10, 100, 1000, 10000],
    figures: [
      { percents: [8, 5, 3, 1, 0.5], minimum: 3000 },
      { percents: [12, 7, 5, 3, 1], minimum: 3000 },
    ],
    major: 'fivefold',
  },
  广东: {
    hourly: '200-3000',
    bounds: [5, 10, 50, 100, 500, 1000, 5000],
    figures: [{ percents: [2, 8, 5, 4, 3, 2, 1, 0.5], minimum: 1000 }],
    major: 1.5,
    small: { upTo: 50000, usual: '1000 - 8000元', major: '1500 - 12000元' },
  },
  福建: {
    hourly: '60-1200',
    bounds: [10, 50, 100, 500, 1000, 5000],
    figures: [{ percents: [6, 4, 3, 2, 1.2, 0.7, 0.35], minimum: 1000 }],
    major: 5,
    small: { upTo: 100000, usual: '800 - 6000元', major: '4000 - 30000元' },
  },
  广西: {
    hourly: '200-2000',
    bounds: [10, 50, 100, 500, 1000],
    figures: [{ percents: [5, 4.5, 4, 3, 2, 1], minimum: 1000 }],
    major: 5,
  },
  黑龙江: {
    hourly: '200-2000',
    bounds: [1, 10, 50, 100, 500, 1000, 5000],
    figures: [{ percents: [8, 4, 3, 2, 1, 0.5, 0.25, 0.1], minimum: 800 }],
    major: 1.5,
  },
  吉林: {
    hourly: '100-2500',
    bounds: [1, 10, 50, 100, 500, 1000],
    figures: [
      { percents: [5, 2, 1.7, 1.4, 0.7, 0.4, 0.1], minimum: 500 },
      { percents: [15, 5, 3.5, 2.8, 1.5, 0.8, 0.4], minimum: 1500 },
    ],
    major: 'fivefold',
  },
  江苏: {
    hourly: '200-2500',
    bounds: [1, 10, 50, 100, 500, 1000, 10000],
    figures: [
      { percents: [25, 6, 5, 4, 3, 2, 1, 0.5], minimum: 2500 },
      { percents: [100, 7, 6, 5, 4, 3, 2, 1], minimum: 10000 },
    ],
    major: 'fivefold',
  },
  山东: {
    hourly: '100-2000',
    bounds: [10, 100, 500, 1000, 5000],
    figures: [{ percents: [5, 4, 3, 2, 1, 0.5] }, { percents: [6, 5, 4, 3, 2, 1] }],
    major: 'fivefold',
  },
  山西: { hourly: '200-3000', bounds: [10, 50, 100, 500, 1000, 5000], figures: [{ percents: [6, 5, 4, 3, 2, 1.5, 1] }], major: 'fivefold' },
  四川: {
    hourly: '500-3000',
    bounds: [10, 50, 100, 500, 1000, 2000, 5000],
    figures: [
      { percents: [8, 7, 6, 5, 4, 3, 2, 1], minimum: 5000 },
      { percents: [10, 9, 8, 7, 6, 5, 4, 3], minimum: 5000 },
    ],
    major: 'fivefold',
    small: { below: 62500, usual: '5000元', major: '0 - 25000元' },
  },
  浙江: {
    hourly: '200-2000',
    bounds: [10, 50, 100, 500, 1000],
    figures: [{ percents: [6, 5, 4, 3, 2, 1] }, { percents: [8, 6, 5, 4, 3, 2] }],
    major: 'fivefold',
  },
  重庆: {
    hourly: '200-3000',
    bounds: [10, 100, 500, 1000, 5000],
    figures: [
      { percents: [2, 4, 3, 2, 1, 0.5], minimum: 2000 },
      { percents: [10, 5, 4, 3, 2, 1], minimum: 10000 },
    ],
    major: 'fivefold',
  },
  湖南: {
    hourly: '500-2000',
    bounds: [10, 50, 500, 2000, 10000],
    figures: [
      { percents: [3, 6, 4, 2, 1, 0.5], minimum: 3000 },
      { percents: [10, 8, 6, 4, 2, 1], minimum: 10000 },
    ],
    major: 3,
    small: { below: 100000, usual: '3000 - 10000元', major: '9000 - 30000元' },
  },
  天津: { hourly: '500-3000', bounds: [10, 100, 1000], figures: [{ percents: [8, 6, 4, 2], minimum: 3000 }], major: 'fivefold' },
  辽宁: {
    hourly: '200-3000',
    bounds: [10, 50, 100, 500, 1000, 2000, 5000],
    figures: [{ percents: [8, 7, 6, 5, 4, 3, 2, 1] }, { percents: [10, 9, 8, 7, 6, 5, 4, 3] }],
    major: 'fivefold',
    small: { below: 62500, usual: '5000元', major: '0 - 25000元' },
  },
  湖北: {
    hourly: '100-2000',
    bounds: [10, 100, 500, 1000, 5000],
    figures: [
      { percents: [0.6, 1, 0.5, 0.3, 0.2, 0.1], minimum: 600 },
      { percents: [8, 5, 3, 2, 1.5, 1], minimum: 8000 },
    ],
    major: 'fivefold',
  },
  安徽: {
    hourly: '200-3000',
    bounds: [10, 50, 100, 500, 1000],
    figures: [
      { percents: [1, 4, 3, 2, 1, 1], minimum: 1000 },
      { percents: [8, 6, 5, 4, 3, 2], minimum: 8000 },
    ],
    major: 'fivefold',
  },
  河北: { hourly: '100-2500', bounds: [10, 100, 1000], figures: [{ percents: [8, 6, 4, 2], minimum: 3000 }], major: 'fivefold' },
  河南: {
    hourly: '',
    bounds: [10, 100, 1000, 5000],
    figures: [
      { percents: [3, 3, 2, 1, 0.5], minimum: 3000 },
      { percents: [5, 5, 4, 3, 2], minimum: 5000 },
    ],
    major: 'fivefold',
  },
  江西: { hourly: '50-1000', bounds: [], figures: [] },
  青海: { hourly: '', bounds: [10, 20, 50, 100, 200, 500], figures: [{ percents: [5.5, 5, 4.5, 3.5, 3, 2, 1] }], major: 3 },
  内蒙古: {
    hourly: '100-2000',
    bounds: [1, 10, 50, 100, 500, 1000],
    figures: [
      { percents: [10, 5, 4, 3, 2, 1.5, 0.5], minimum: 1000 },
      { percents: [10, 6, 5, 4, 3, 2, 1], minimum: 1000 },
    ],
    major: 'fivefold',
    small: { upTo: 10000, usual: '1000元', major: '1000元' },
  },
  新疆: { hourly: '', bounds: [1, 10, 50, 100, 500, 1000], figures: [{ percents: [8, 5, 4, 3, 2, 1, 0.5], minimum: 800 }], major: 2 },
  海南: {
    hourly: '政府指导价200-2000元/小时上下浮动幅度：20%',
    bounds: [10, 50, 100, 500, 1000, 5000],
    figures: [{ percents: [6, 5, 4, 3, 2, 1.5, 1], minimum: 2000 }],
    major: '无',
  },
  陕西: {
    hourly: '50-2000',
    bounds: [1, 50, 100, 500, 1000, 5000],
    figures: [{ percents: [10, 5, 4, 3, 2, 1, 0.5], minimum: 1000 }],
    major: '无',
  },
  甘肃: { hourly: '50-1000', bounds: [10, 50, 100, 500, 1000], figures: [{ percents: [5, 4, 3, 2, 1, 0.5], minimum: 800 }], major: '无' },
  宁夏: {
    hourly: '50-1000',
    bounds: [1, 10, 50, 100, 500, 1000],
    figures: [
      { percents: [5, 5, 4, 3, 2, 1, 0.5], minimum: 500 },
      { percents: [20, 6, 5, 4, 3, 2, 1], minimum: 2000 },
    ],
    major: 'fivefold',
  },
  西藏: {
    hourly: '暂无收费标准',
    bounds: [10, 50, 100, 1000, 5000, 10000],
    figures: [{ percents: [4, 3.5, 3, 2, 1.5, 1, 0.5] }, { percents: [6, 5, 4, 3, 2, 1.5, 0.5] }],
    major: 3,
  },
  贵州: {
    hourly: '暂未收集到政府指导价',
    bounds: [1, 10, 50, 100, 500, 1000],
    figures: [
      { percents: [5, 5, 4, 3, 2, 1, 0.5], minimum: 500 },
      { percents: [20, 5, 4, 3, 2, 1, 0.5], minimum: 2000 },
    ],
  },
  云南: {
    hourly: '不超过2000元/小时',
    bounds: [5, 10, 100, 500, 1000, 5000],
    figures: [
      { percents: [0.002, 3, 2, 1.5, 1, 0.5, 0.2], minimum: 1 },
      { percents: [10, 5, 4, 3, 2, 1, 0.5], minimum: 5000 },
    ],
    major: 'fivefold',
  },
}

/** 江西 states a sum and the per cent of what lies above each bound (in yuan), for the low and for the high end. */
export const jiangxiFees = [
  { above: 50000, low: [750, 0], high: [2500, 0] },
  { above: 100000, low: [750, 1.2], high: [2500, 4] },
  { above: 1000000, low: [11550, 1], high: [38500, 3] },
  { above: 5000000, low: [51550, 0.5], high: [158500, 2] },
  { above: 10000000, low: [76550, 0.2], high: [258500, 1.5] },
  { above: 50000000, low: [156550, 0.1], high: [858500, 1] },
] as const
