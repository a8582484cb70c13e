/*
 * Draws the controls above the wiremap and, for the values, the legend and the headings of their
 * columns. It holds no state: mode, size and full screen come in as props, and presses go out
 * through the callbacks, so nothing changes here until the owner passes new props. The button for
 * the mode is there just where the owner handles it.
 */
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { ExpandCollapseButton } from '../../ui/ExpandCollapseButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { SegmentedSelector } from '../../ui/SegmentedSelector'
import { Spinner } from '../../ui/Spinner'
import styles from './WiremapHeader.module.css'
import { SIZE_OPTIONS, type WiremapSize, wavelengthColors } from './wiremapStyle'

interface WiremapHeaderProps {
  size: WiremapSize
  onSizeChange: (size: WiremapSize) => void
  onToggleFullscreen: () => void
  /**
   * Decides both the layout of the header and which way the expand button points.
   */
  isFullscreen?: boolean
  /** Values of each fiber in place of the map. */
  isDetailedMode?: boolean
  /**
   * Headings of the outer columns. They are seen with the values, not with the map.
   */
  mainLabel?: string
  remoteLabel?: string
  /** Changes between map and values. */
  onPressShowMoreDetails?: () => void
  /** Of the losses. */
  wavelengthUnit?: string
  /**
   * Takes the button for full screen away too, as it stands in the same group as the sizes.
   */
  hideSizeControls?: boolean
  /** The drawing is changing its mode. */
  isViewUpdating?: boolean
}

/** The tester's long wavelength is W1. */
const Legend = () => (
  <ul className={styles.legend}>
    <li style={{ color: wavelengthColors.W1 }}>
      {`${strings.home_Autotest.W1} ${strings.LossBudget.ONEFIVEFIVEZERO}`}
    </li>
    <li style={{ color: wavelengthColors.W2 }}>
      {`${strings.home_Autotest.W2} ${strings.LossBudget.ONETHREEONEZERO}`}
    </li>
  </ul>
)

/** What the drawing below it shows, and how large. */
export function WiremapHeader({
  size,
  onSizeChange,
  onToggleFullscreen,
  isFullscreen = false,
  isDetailedMode = false,
  mainLabel = strings.home_Autotest.DISTANCE1,
  remoteLabel = strings.home_Autotest.DISTANCE2,
  onPressShowMoreDetails,
  wavelengthUnit,
  hideSizeControls = false,
  isViewUpdating = false,
}: WiremapHeaderProps) {
  // The mode button names where it leads, not what is shown: MAP while the values are there,
  // VALUES while the map is.
  const { MAP, VALUES } = strings.AdapterPolarityScreen
  // An aria-disabled button still gets its clicks, so the handler itself drops those that come
  // while the drawing is changing. In the headings the unit stands on the inner side of both
  // labels, and a missing unit leaves an empty text there, not the word "undefined".
  return (
    <header className={classNames(styles.header, isFullscreen && styles.full)}>
      <div className={styles.controls}>
        {onPressShowMoreDetails && (
          <button
            type="button"
            className={styles.mode}
            // Not disabled: it would lose the focus.
            aria-disabled={isViewUpdating}
            onClick={() => isViewUpdating || onPressShowMoreDetails()}
            data-testid="btnWiremapMode"
          >
            <Picture
              source={isDetailedMode ? IMAGE_CONSTANT.Hide : IMAGE_CONSTANT.Show}
              size={18}
            />
            {isDetailedMode ? MAP : VALUES}
            {isViewUpdating && <Spinner size={16} />}
          </button>
        )}
        {isDetailedMode && <Legend />}
        {!hideSizeControls && (
          <div className={styles.sizes}>
            <SegmentedSelector
              options={SIZE_OPTIONS}
              value={size}
              onChange={onSizeChange}
              segmentStyle={{ minWidth: '40px' }}
            />
            <ExpandCollapseButton isExpanded={isFullscreen} onPress={onToggleFullscreen} />
          </div>
        )}
      </div>
      {isDetailedMode && (
        <div className={styles.headings}>
          <span>{`${mainLabel} ${wavelengthUnit ?? ''}`}</span>
          <span>{strings.home_Autotest.LENGTHDELAY.toUpperCase()}</span>
          <span>{`${wavelengthUnit ?? ''} ${remoteLabel}`}</span>
        </div>
      )}
    </header>
  )
}
