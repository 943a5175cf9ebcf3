import { computed, type Ref, ref, shallowRef } from 'vue'
import { waitForTapEnd } from '@/container'
import { courtList } from '@/data/courts'
import { regionTree } from '@/data/regions'
import type { CaseType } from '@/domain/matters/caseTypes'
import { courtOfCaseNumber } from '@/domain/matters/courts'
import { fillInCourt, type ProcedureMap, type ProcedureSection, proceduresFor, sectionsFor } from '@/domain/matters/procedures'

/** The procedures that a new case goes through. */
export function useProcedures(type: Ref<CaseType>) {
  const procedureMap = shallowRef<ProcedureMap>({ type_process: [], fields_map: [] })
  const procedureChoices = computed(() => proceduresFor(procedureMap.value, type.value))
  const sections = ref<ProcedureSection[]>([])
  const selectedCodes = computed({
    get: () => sections.value.map(({ code }) => code),
    set: (codes) => (sections.value = sectionsFor(codes, procedureChoices.value, sections.value)),
  })

  async function lookUpCourt(section: ProcedureSection) {
    const anhao = String(section.values.anhao ?? '')
    if (!anhao) return
    const court = courtOfCaseNumber(anhao, ...(await Promise.all([courtList(), regionTree()])))
    // A long court name moves the rows below it: the change waits until the finger is up.
    await waitForTapEnd()
    if (court) fillInCourt(section, court)
  }
  let lookups: Promise<unknown> = Promise.resolve()
  /** Fills in the court whose code stands in the section's case number. */
  const findCourt = (section: ProcedureSection) => (lookups = Promise.all([lookups, lookUpCourt(section).catch(() => undefined)]))
  /** The form waits for this before it is sent, so that the court of the last typed case number is in it. */
  const waitForCourts = () => lookups

  return { procedureMap, procedureChoices, sections, selectedCodes, findCourt, waitForCourts }
}
