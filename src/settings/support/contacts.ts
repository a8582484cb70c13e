import { buildSettings } from '../../core/buildSettings'
import { isQeb, SUPPORT_EMAIL } from '../../core/edition'
import { strings } from '../../i18n/strings'

interface PhoneLine {
  label: string
  /** As it is shown. */
  value: string
}

interface Contact {
  email: string
  phones: readonly PhoneLine[]
  fax?: PhoneLine
  /** Shown above the phone lines. */
  phoneHours: string
  website: string
  /** The page of the support. */
  support?: string
}

export const partnerWebsite = `https://${buildSettings.partnerContact.website}`

/** How to reach the support of this edition, in the current language. */
export function getContact(): Contact {
  const { PHONE_TITLE, MONDAY_TO_FRIDAY, USA, SINGAPORE, FAX } = strings.AboutUs
  const { contact, partnerContact } = buildSettings
  if (isQeb) {
    return {
      email: SUPPORT_EMAIL,
      phones: [{ label: PHONE_TITLE, value: partnerContact.phone }],
      phoneHours: '',
      website: partnerWebsite,
    }
  }
  return {
    email: SUPPORT_EMAIL,
    phones: [
      { label: USA, value: contact.phoneUsa },
      { label: SINGAPORE, value: contact.phoneSingapore },
    ],
    fax: { label: FAX, value: contact.fax },
    phoneHours: `${PHONE_TITLE}: ${MONDAY_TO_FRIDAY} (${contact.officeRegions})`,
    website: contact.productPage,
    support: contact.customerCare,
  }
}

/** A number as it is dialled. */
export const toDial = (number: string): string => number.replace(/[^+\d]/g, '')
