/*
 * Lays out the references of an MPO tester: for each device id a row with the id, then one card
 * per fiber with its near and far measurement. The data arrives untyped, so entries that are not
 * MPO references are left out, and a missing measurement is treated as an empty record. That way a
 * card keeps all its rows even when there is nothing to fill them.
 */
import { DataRow } from './DataGroup'
import styles from './MPOSetRefData.module.css'
import { type Data, formatDateTime, formatMeasured, isMPOSetRefEntry, isRecord } from './testerData'

/**
 * Pairs of label and field, in the order of display. The field also serves as the React key, so
 * none may occur twice.
 */
const measurementRows = [
  ['Voltage Short WL', 'Voltage_ShortWaveLength'],
  ['Voltage Long WL', 'Voltage_LongWaveLength'],
  ['Current Short WL', 'Current_ShortWaveLength'],
  ['Current Long WL', 'Current_LongWaveLength'],
  ['Power Short WL', 'Power_ShortWaveLength'],
  ['Power Long WL', 'Power_LongWaveLength'],
  ['Loss Short WL', 'Loss_ShortWaveLength'],
  ['Loss Long WL', 'Loss_LongWaveLength'],
  ['Corrected Power Short WL', 'CorrectedPower_Without_Temperature_ShortWaveLength'],
  ['Corrected Power Long WL', 'CorrectedPower_Without_Temperature_LongWaveLength'],
] as const

/**
 * Lets the cards read fields without checking: anything that is no record becomes {}, whose fields
 * are all undefined and are left to the formatters.
 */
const toRecord = (value: unknown): Data => (isRecord(value) ? value : {})

function MPOMeasurementCard({ title, measurement }: { title: string; measurement: Data }) {
  return (
    <div className={styles.measurement}>
      <h4 className={styles.head}>
        {title}
        <span>{`Temp ${formatMeasured(measurement.Temperature)}`}</span>
      </h4>
      <DataRow label="Date Time Set Ref" text={formatDateTime(measurement.DateTimeSetRef)} />
      {measurementRows.map(([label, field]) => (
        <DataRow key={field} label={label} text={formatMeasured(measurement[field])} />
      ))}
    </div>
  )
}

/**
 * The position counts from 1, since the caller adds 1 to the index: the first entry is headed 'Set
 * Reference 1' and has the test id SetReference-1.
 */
function FiberCard({ entry, position }: { entry: Data; position: number }) {
  return (
    <div className={styles.fiber} data-testid={`SetReference-${position}`}>
      <h3 className={styles.head}>
        {`Set Reference ${position}`}
        <span>{`Delay ${formatMeasured(entry.Delay)}`}</span>
      </h3>
      <MPOMeasurementCard title="Near Measurement" measurement={toRecord(entry.NearMeasurement)} />
      <MPOMeasurementCard title="Far Measurement" measurement={toRecord(entry.FarMeasurement)} />
    </div>
  )
}

/** The references of an MPO tester, fiber by fiber. */
export const MPOSetRefData = ({ data }: { data: Data }) =>
  Object.entries(data).map(
    ([id, entries]) =>
      isMPOSetRefEntry(entries) && (
        <div key={id}>
          <DataRow label="MPO Device" text={id} />
          {entries.map((entry, index) => (
            <FiberCard key={index} entry={toRecord(entry)} position={index + 1} />
          ))}
        </div>
      ),
  )
