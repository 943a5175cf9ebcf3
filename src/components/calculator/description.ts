import { shallowReactive } from 'vue'
import type { Option } from '@/components/form/option'
import { toast } from '@/container'

/** The entries of all rows as text; '' for an empty row. */
export type Fields = Record<string, string>
type Field<F> = keyof F & string

interface Line<F> {
  label: string
  /** Left out, the row always shows. */
  isVisible?(fields: F): boolean
  /** The toast of "计算" while the row shows and is empty. Left out, it may be empty. */
  emptyMessage?: string
}
interface Choice<F> extends Line<F> {
  field: Field<F>
  /** Choosing first clears the page as "重置" does. */
  restarts?: boolean
}

export type Row<F extends Fields> =
  /** A number, typed. */
  | (Line<F> & { type?: 'number'; field: Field<F> })
  /** One of many, from a picker. */
  | (Choice<F> & { type: 'choice'; options: Option[] | ((fields: F) => Option[]) })
  /** One of two, as radio buttons. */
  | (Choice<F> & { type: 'radio'; options: Option[] })
  /** A day, "YYYY-MM-DD". */
  | (Line<F> & { type: 'date'; field: Field<F> })
  /** Two days side by side, both needed; the row has no label. */
  | { type: 'period'; start: Field<F>; end: Field<F>; isVisible?(fields: F): boolean }

/** A line of the result card: the title of a group, or a figure with its name (which may be empty). One figure may be the main one. */
export type ResultLine = { title: string } | { label: string; value: string; main?: boolean }
/** One figure with its unit, or several lines. */
export type Result = string | ResultLine[]

interface Description<F extends Fields, R> {
  /** Every field with its start value. */
  fields: F
  /** The fields that "重置" leaves as they are. */
  keeps?: NoInfer<Field<F>>[]
  rows: Row<NoInfer<F>>[]
  /** Runs at every press of "计算", whether or not the input is refused. */
  onPress?(fields: NoInfer<F>): void
  /** Runs when no row is missing and all numbers are valid. Returns the toast that refuses the input, and may clear a field. */
  check?(fields: NoInfer<F>): string | undefined
  calculate(fields: NoInfer<F>): R
  /** The result before a calculation. Left out, the result card comes with the first one. */
  result?: NoInfer<R>
  /** How long a toast stays, in ms. */
  toastTime?: number
}

export interface Calculator<F extends Fields, R> {
  fields: F
  result: R | undefined
  /** The rows that show now. */
  rows(): Row<F>[]
  choose(row: Choice<F>, value: string): void
  restart(): void
  /** False when the input was refused. */
  calculate(): boolean
}

/**
 * A calculator page's state, made from its description and drawn by CalculatorPage:
 *
 *     const calculator = useCalculator({
 *       fields: { amount: '' },
 *       rows: [{ field: 'amount', label: '标的额/元', emptyMessage: '请输入标的额' }],
 *       calculate: ({ amount }) => auctionCommission(amount),
 *     })
 *     <CalculatorPage :calculator="calculator" />
 *
 * It lives as long as its page, so every visit starts afresh. A page with a logic of its own watches `calculator.fields`,
 * and one with a result area of its own draws `calculator.result` in the default slot.
 */
export function useCalculator<F extends Fields, R = Result>(description: Description<F, R>): Calculator<F, R> {
  const { fields: initialFields, keeps = [], onPress, check, calculate, toastTime = 700 } = description
  const fields = shallowReactive({ ...initialFields }) as F

  const calculator: Calculator<F, R> = shallowReactive({
    fields,
    result: description.result,
    rows: () => description.rows.filter((row) => row.isVisible?.(fields) ?? true),
    choose(row: Choice<F>, value: string) {
      if (row.restarts) calculator.restart()
      Object.assign(fields, { [row.field]: value })
    },
    restart() {
      for (const name in initialFields) if (!keeps.includes(name)) fields[name] = initialFields[name]
      calculator.result = description.result
    },
    calculate() {
      onPress?.(fields)
      const refusal = refusalOf(calculator.rows(), fields) ?? check?.(fields)
      if (refusal) toast(refusal, { duration: toastTime, mask: true })
      else calculator.result = calculate(fields)
      return !refusal
    },
  })
  return calculator
}

function refusalOf<F extends Fields>(rows: Row<F>[], fields: F): string | undefined {
  for (const row of rows) {
    if (row.type === 'period') {
      if (!fields[row.start]) return '请选择开始时间'
      if (!fields[row.end]) return '请选择结束时间'
    } else if (row.emptyMessage && !fields[row.field]) return row.emptyMessage
  }
  const isNumber = (row: Row<F>) => (row.type ?? 'number') !== 'number' || Number.isFinite(Number(fields[(row as { field: string }).field]))
  return rows.every(isNumber) ? undefined : '金额必须是数字'
}
