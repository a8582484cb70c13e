import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import styles from './CustomDropdown.module.css'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { useBackButton } from './overlays'
import { Picture } from './Picture'

interface DropdownItem<Value> {
  label: string
  value: Value
}

interface CustomDropdownProps<Item extends DropdownItem<unknown>> {
  data: readonly Item[]
  /** An item of `data`; compared by its label. */
  selectedItem?: Item | null
  onSelect?: (item: Item) => void
  placeholder?: string
  disable?: boolean
  error?: string
  /** Opens and closes the list from outside. */
  forceOpen?: boolean
  /** Lets the list float over what follows instead of moving it down. */
  hasAdditionalStyle?: boolean
  label?: string
  testID?: string
  containerStyle?: CSSProperties
}

/** From the field into the open list, and through it. */
function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step) return
  const stops = [...event.currentTarget.querySelectorAll('button')]
  stops[stops.indexOf(event.target as HTMLButtonElement) + step]?.focus()
  event.preventDefault()
}

/** Comes with the open list: what stands beneath the field on the screen is asked after it. */
function BackButton({ onPress }: { onPress: () => void }) {
  useBackButton(() => {
    onPress()
    return true
  })
  return null
}

/** A field that opens a short list to pick one of. */
export function CustomDropdown<Item extends DropdownItem<unknown>>({
  data,
  selectedItem,
  onSelect,
  placeholder = 'Select an item',
  disable,
  error,
  forceOpen = false,
  hasAdditionalStyle,
  label,
  testID = 'customDropdown',
  containerStyle,
}: CustomDropdownProps<Item>) {
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    if (!forceOpen) setOpen(false)
    else if (!disable) setOpen(true)
  }, [forceOpen, disable])

  const field = useRef<HTMLButtonElement>(null)
  const close = () => {
    setOpen(false)
    // The list takes the focus with it otherwise.
    field.current?.focus()
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the buttons in it
    <div className={styles.dropdown} onKeyDown={moveByArrows}>
      <button
        ref={field}
        type="button"
        aria-label={label && `${label}: ${selectedItem?.label || placeholder}`}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        disabled={disable}
        className={styles.field}
        onClick={() => {
          // Away from a text field, which keeps the phone's keyboard open.
          field.current?.focus()
          setOpen(!isOpen)
        }}
        data-testid={testID}
      >
        <span className={styles.value} data-testid={`${testID}-selectedValue`}>
          {selectedItem?.label || placeholder}
        </span>
        <Picture
          source={isOpen ? IMAGE_CONSTANT.UpAccordian : IMAGE_CONSTANT.DownAccordian}
          size={18}
        />
      </button>
      {error && (
        <span role="alert" className={styles.error}>
          {error}
        </span>
      )}
      {isOpen && (
        <div
          role="listbox"
          className={classNames(styles.list, hasAdditionalStyle && styles.floating)}
          style={containerStyle}
        >
          <BackButton onPress={close} />
          {data.map((item, index) => {
            const isSelected = item.label === selectedItem?.label
            return (
              <button
                key={index}
                type="button"
                role="option"
                aria-selected={isSelected}
                className={styles.item}
                onClick={() => {
                  close()
                  onSelect?.(item)
                }}
                data-testid={`${testID}-item-${index}`}
              >
                {isSelected && (
                  <Picture source={IMAGE_CONSTANT.Check} size={16} tint="currentcolor" />
                )}
                {item.label}
              </button>
            )
          })}
        </div>
      )}
    </div>
  )
}
