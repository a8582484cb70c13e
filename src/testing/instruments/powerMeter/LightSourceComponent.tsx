/*
 * Puts the tester's light source on a card with a switch and a choice of wavelengths. One
 * instrument is made per mount and handed to both, so the switch and the radio buttons act on the
 * same state.
 */
import { useCallback, useEffect, useState } from 'react'
import { Auto } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { useFocusEffect } from '../../../ui/navigation'
import { InstrumentCard } from '../InstrumentCard'
import type { Question } from '../instrumentRun'
import { createLightSource } from './lightSource'
import { WavelengthChoice } from './WavelengthChoice'
import { labelOf, sourceChoices } from './wavelengthSlots'

/**
 * A start gets one warning whatever the wavelength. Otherwise the text depends on the mode that
 * was asked for, and only a single wavelength is named in it.
 */
function explain(question: Question): string {
  const texts = strings.LightSource_PowerMeter
  if (question.kind === 'start') return strings.SimplexFiberCableScreen.LS_WARNING_DESCRIPTION
  if (question.choice === Auto) return texts.LIGHT_SOURCE_POPUP_DESCRIPTION
  const wavelength = labelOf(question.choice, sourceChoices())
  return formatString(texts.LIGHT_SOURCE_MODE_CHANGE_DESCRIPTION, wavelength)
}

/** Sends light into a fiber. It goes on when the screen is left. */
export function LightSourceComponent() {
  const [source] = useState(createLightSource)
  // Leaving is tied to the unmount and not to the loss of focus. It drops a change that is still
  // under way, so no start follows later.
  useEffect(() => () => source.leave(), [source])
  useFocusEffect(useCallback(() => source.enter(), [source]))
  const title = strings.LightSource_PowerMeter.LIGHTSOURCE
  return (
    <InstrumentCard
      instrument={source}
      icon={IMAGE_CONSTANT.LightScourceIcon}
      title={title}
      explain={explain}
      testID="LightSourceSwitch"
    >
      <WavelengthChoice
        instrument={source}
        readChoices={sourceChoices}
        label={title}
        testID="source"
      />
    </InstrumentCard>
  )
}
