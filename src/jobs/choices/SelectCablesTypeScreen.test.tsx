// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { getMaximumLength } from '../../measurement/jobLimits'
import { copyTemplateJob } from '../../projects/templateJobs'
import { AppCertificationNetWorkRepo } from '../../repositories/applicationRepos'
import { CablesRepo } from '../../repositories/cablesRepo'
import { navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'

setUpPhone()

const routes = {
  ProfileDetailsScreen: { load: async () => ({ default: () => null }) },
  SelectCablesType: { load: () => import('./SelectCablesTypeScreen') },
  AppNetworkCertification: { load: () => import('../limits/AppNetworkCertificationScreen') },
}

test('a cable of another grade comes with what its application allows that', async () => {
  await Promise.all([
    ...Object.values(routes).map(({ load }) => load()),
    CablesRepo.loadCable(),
    AppCertificationNetWorkRepo.loadNetworkAppCer(),
  ])
  const job = copyTemplateJob(ProfileType.MMF)!
  Object.assign(job.Limit, { Name: '1000BASE-SX', Standard: 'IEEE 802.3', Type: 'OM4' })
  job.ProfileLimit.Type = ProfileLimit_Type.AppCertification
  setCurrentProfile(job)
  show(<StackView routes={routes} initialRouteName="ProfileDetailsScreen" />)
  await wait(10)
  act(() => navigationRef.navigate('SelectCablesType', { item: 'Generic MMF' }))
  await wait(10)
  fireEvent.click(screen.getByText('MultiMode OM1'))
  expect(textOf('PopupModal')).toContain('OM4 limit is not compatible with the selected OM1 cable')
  press('errOkBtn')
  await wait(10)
  expect([CurrentProfile.Cable, getMaximumLength(CurrentProfile)]).toEqual([job.Cable, 550])
  press('SaveButton')
  await wait(50)
  expect(CurrentProfile.Cable.Name).toBe('MultiMode OM1')
  expect(getMaximumLength(CurrentProfile)).toBe(275)
})
