import { expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { ProjectProfileModel } from '../../core/records'
import { marginCaptions, marginTitles } from './captions'

test.each([
  [ProfileType.MMF, '850', '1300'],
  [ProfileType.ATF, '980', '850'],
  [ProfileType.SMF, '1310', '1550'],
  [ProfileType.MPOF, '1310', '1550'],
])('the charts of a job %s are about %s and %s nm', (type, ...wavelengths) => {
  const job = Object.assign(new ProjectProfileModel(), { ProfileType: type })
  expect(marginCaptions(job)).toEqual(wavelengths.map(nm => `Margin - ${nm}nm`))
  expect(marginTitles(job)).toEqual(wavelengths.map(nm => `Margin ${nm}nm`))
})
