/*
 * Draws the wires of an MPO cable from the port map in its record and colors those of bad fibers.
 * Without wires it shows the setup picture of the job instead.
 */
import { useMemo, useState } from 'react'
import type { MPOTestResult } from '../../core/records'
import { MPOWiremapView, WiremapSize } from '../../mpo/wiremap/MPOWiremapView'
import { BAD_FIBER } from '../../mpo/wiremap/wiremapStyle'
import { SetupPicture } from '../ConnectionPicture'
import { isBad, readFibers, readPortMap } from './fiberFigures'
import styles from './PortMap.module.css'

const look = { wireLineColor: '#4A4A4A', horizontalPadding: 10 }

/** Which fiber of an MPO cable arrived where. Those that failed stand out. */
export function PortMap({ result }: { result: MPOTestResult }) {
  const [size, setSize] = useState<WiremapSize>(WiremapSize.Small)
  const wires = useMemo(() => readPortMap(result), [result])
  const colors = useMemo(() => {
    const bad = readFibers(result).filter(isBad)
    // Keyed by the main number, the end by which a wire is matched to its color.
    return Object.fromEntries(bad.map(({ main }) => [main, BAD_FIBER]))
  }, [result])
  const { ProjectProfileDetail: job } = result
  if (wires.length === 0) return <SetupPicture job={job} />
  // The largest count wins, so that no wire lacks a place: 12, 8 and 10 give 12. What is not a
  // number counts as 0.
  const counts = [job.adapterType, job.fiberCount, wires.length]
  return (
    <div className={styles.map} data-testid="PortMap">
      <MPOWiremapView
        fiberCount={Math.max(...counts.map(count => Number(count) || 0))}
        polarityType={job.polarityType}
        wireDetails={wires}
        wireColorOverrides={colors}
        styleConfig={look}
        size={size}
        onSizeChange={setSize}
        scrollEnabled={false}
      />
    </div>
  )
}
