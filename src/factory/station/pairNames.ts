import { strings } from '../../i18n/strings'
import type { CopperPair } from './copperRanges'

export function nameOfPair(pair: CopperPair): string {
  const { PAIR_1_2, PAIR_3_6, PAIR_5_4, PAIR_7_8 } = strings.PreProdTestScreen
  return { pair_1_2: PAIR_1_2, pair_3_6: PAIR_3_6, pair_5_4: PAIR_5_4, pair_7_8: PAIR_7_8 }[pair]
}
