import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import type { ProjectProfileModel } from '../../core/records'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponentWithProjectAndProfile } from '../../ui/HeaderComponentWithProjectAndProfile'
import { IMAGE_CONSTANT } from '../../ui/images'
import { CommonActions, hasRoute, useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import { jobRows } from './jobRows'
import styles from './ProfileDetailsScreen.module.css'

declare module '../../ui/navigation' {
  interface Routes {
    ProfileDetailsScreen: undefined
  }
}

/** What the current job tests, and against what; each row opens the editor of what it shows. */
export default function ProfileDetailsScreen() {
  const navigation = useNavigation()
  const job = useCurrent(() => CurrentProfile)
  const goBack = () => {
    logInfo(`in profile deatils screen go back Profile List Screen.${job.ProjectId}`)
    navigation.popTo('ProfileListScreen', { itemName: job.Project.Name })
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile
        LocalJobStatus={job.IsLocal}
        jobLockStatus={job.IsLock}
      />
      <main className={styles.cards} data-testid="JobDetails">
        <Section>
          {jobRows.map(
            row => (row.isShown?.(job) ?? true) && <Row key={row.testID} row={row} job={job} />,
          )}
        </Section>
      </main>
      <BackBottomComponent
        onclickBack={goBack}
        onclickHome={() => {
          logInfo('Press Home buttion and go to Home screen')
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}

interface RowProps {
  row: (typeof jobRows)[number]
  job: Readonly<ProjectProfileModel>
}

function Row({ row, job }: RowProps) {
  const navigation = useNavigation()
  const route = row.route?.(job) ?? ''
  const canOpen = hasRoute(route)
  const Element = canOpen ? 'button' : 'div'
  return (
    <Element
      className={styles.row}
      onClick={canOpen ? () => navigation.dispatch(CommonActions.navigate(route)) : undefined}
      data-testid={row.testID}
    >
      <span>{row.label(job)}</span>
      <span className={styles.value}>
        {row.lines(job).map((line, index) => line && <span key={index}>{line}</span>)}
      </span>
      {canOpen && <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />}
    </Element>
  )
}
