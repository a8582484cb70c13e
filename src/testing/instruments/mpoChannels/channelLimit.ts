import type { ProjectProfileModel } from '../../../core/records'
import { WaveLength } from '../../../drivers/wavelengths'

export const isShort = (wavelength: string): boolean => wavelength === WaveLength.ShortWaveLength_SM

/** dB that a fiber of the job may lose; "-" for no limit. */
export const limitAt = ({ Limit }: Pick<ProjectProfileModel, 'Limit'>, wavelength: string) =>
  isShort(wavelength) ? Limit.ShortLoss : Limit.LongLoss
