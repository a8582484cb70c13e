import { useEffect, useRef, useState } from 'react'
import { getCurrentJobKey } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'

/** A sheet that works on the current job. Another one may become current, which closes it. */
export function useJobSheet() {
  const [isOpen, setOpen] = useState(true)
  const job = useCurrent(getCurrentJobKey)
  const first = useRef(job)
  useEffect(() => {
    if (job !== first.current) setOpen(false)
  }, [job])
  return { isOpen, close: () => setOpen(false) }
}
