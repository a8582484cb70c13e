/*
 * Shows a form in which the user describes a problem, and passes it on as a report. The form keeps
 * no input of its own: the values come from useIssueReport, each change of a text goes back
 * through change with the name of its field, and faults brings the error text for that field. When
 * the hook has something to ask or tell, it sets question, which appears here as a popup, and the
 * button pressed there goes back through question.answer.
 */
import { useEffect, useRef } from 'react'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CheckboxWithText } from '../../ui/CheckboxWithText'
import { CustomInput } from '../../ui/CustomInput'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { KeyboardAwareScrollContainer } from '../../ui/KeyboardAwareScrollContainer'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Remark } from '../../ui/Remark'
import { Section } from '../../ui/Section'
import type { FieldElement } from '../../ui/TextField'
import styles from './ReportIssueScreen.module.css'
import { useIssueReport } from './useIssueReport'

declare module '../../ui/navigation' {
  interface Routes {
    /**
     * Merged into the shared Routes interface; undefined means that the screen is opened without
     * parameters.
     */
    ReportIssueScreen: undefined
  }
}

/** A screen that is still coming in would stumble over the keyboard. */
const FOCUS_DELAY_MS = 300

export default function ReportIssueScreen() {
  const report = useIssueReport()
  const { issue, change, faults, question } = report
  // These refs carry the focus down the form: submitting the name moves it to the email, and
  // submitting the email moves it to the description. Submitting the description calls
  // report.submit, as the button does.
  const name = useRef<FieldElement>(null)
  const email = useRef<FieldElement>(null)
  const description = useRef<FieldElement>(null)
  const texts = strings.ReportIssue

  // The empty dependency list ties this to the mounting of the screen, so later renders, such as
  // those while typing, don't pull the focus back to the name.
  useEffect(() => {
    const timer = setTimeout(() => name.current?.focus(), FOCUS_DELAY_MS)
    // Leaving before the 300 ms are over cancels the timer, so nothing is focused on a screen that
    // is already gone.
    return () => clearTimeout(timer)
  }, [])

  // Without the log the button is disabled and a remark says why; during a submission it is
  // disabled as well and its label changes. The popup gets a cancel handler only where
  // question.canCancel holds; otherwise answer(true) is the one reply that can be given here.
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.REPORTISSUE} />
      <main className={styles.content} data-testid="ReportIssueScreen">
        <KeyboardAwareScrollContainer>
          <div className={styles.cards}>
            <Section className={styles.form}>
              <CustomInput
                refVal={name}
                title={texts.NAME}
                star
                placeholder={texts.NAME_PLACEHOLDER}
                value={issue.name}
                onChangeText={text => change('name', text)}
                error={faults.name}
                onSubmitEditing={() => email.current?.focus()}
                testID="IssueName"
              />
              <CustomInput
                refVal={email}
                title={texts.EMAIL}
                star
                placeholder={texts.EMAIL_PLACEHOLDER}
                keyboardType="email-address"
                value={issue.email}
                onChangeText={text => change('email', text)}
                error={faults.email}
                onSubmitEditing={() => description.current?.focus()}
                testID="IssueEmail"
              />
              <CustomInput
                refVal={description}
                title={texts.DESCRIPTION}
                star
                placeholder={texts.DESCRIPTION_PLACEHOLDER}
                multiline
                numberOfLines={5}
                returnKeyType="done"
                value={issue.description}
                onChangeText={text => change('description', text)}
                error={faults.description}
                onSubmitEditing={report.submit}
                testID="IssueDescription"
              />
              <CheckboxWithText
                label={texts.ADDAPPLOG}
                isChecked={report.hasLog}
                onPress={report.toggleLog}
                testID="IssueLog"
              />
              {!report.hasLog && <Remark testID="IssueLogNeeded">{texts.LOG_NEEDED}</Remark>}
            </Section>
          </div>
        </KeyboardAwareScrollContainer>
        <div className={styles.foot}>
          <ActionButton
            label={report.isSubmitting ? texts.SUBMITTING : texts.SUBMIT}
            disabled={!report.hasLog || report.isSubmitting}
            onPress={report.submit}
            testID="IssueSubmit"
          />
        </div>
      </main>
      <HomeBottomTabInner />
      {question && (
        <PopupModalComponent
          labelName={texts.REPORTISSUE}
          descriptionName={question.text}
          onpressOK={() => question.answer(true)}
          onpressCancel={question.canCancel ? () => question.answer(false) : undefined}
        />
      )}
    </CustomScreen>
  )
}
