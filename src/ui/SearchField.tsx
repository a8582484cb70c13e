import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'
import styles from './SearchField.module.css'
import { TextField } from './TextField'

interface SearchFieldProps {
  value: string
  onChangeText: (text: string) => void
  /** What is searched for; stands in the empty field. */
  placeholder: string
  testID: string
}

/** Above the list in which it searches. */
export const SearchField = ({ placeholder, ...field }: SearchFieldProps) => (
  <div className={styles.search}>
    <TextField {...field} placeholder={placeholder} label={placeholder} returnKeyType="search" />
    <Picture source={IMAGE_CONSTANT.Search} size={20} />
  </div>
)
