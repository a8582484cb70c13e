/*
 * Offers lines to choose from above a field to correct the choice. Both report through the same
 * onChange and the caller holds the value, so a tapped line lands in the field, and a line stays
 * marked only while the text equals it. With a single line or none the list is left out.
 */
import { CustomInput } from '../../ui/CustomInput'
import { ChoiceList } from '../../ui/frames/ChoiceList'

interface ScannedLinesProps {
  lines: readonly string[]
  value: string
  onChange: (label: string) => void
  placeholder?: string
  error?: string
}

/** What a camera has read, to choose one and to correct it. */
export const ScannedLines = ({ lines, value, onChange, placeholder, error }: ScannedLinesProps) => (
  <>
    {lines.length > 1 && (
      <ChoiceList
        rows={lines}
        row={{ text: line => line, isCurrent: line => line === value, testID: 'ScannedLine' }}
        onChoose={onChange}
      />
    )}
    <CustomInput
      value={value}
      onChangeText={onChange}
      placeholder={placeholder}
      error={error}
      textInputStyle={{ fontSize: 'var(--text-large)' }}
      returnKeyType="done"
      testID="ScannedLabelName"
    />
  </>
)
