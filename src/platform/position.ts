import { Geolocation } from '@capacitor/geolocation'

export interface Coordinates {
  latitude: number
  longitude: number
}

export interface Position {
  /** Rejects when no position can be had within the time. */
  current(options: { timeoutMs: number; maximumAgeMs: number }): Promise<Coordinates>
}

const options = ({ timeoutMs, maximumAgeMs }: { timeoutMs: number; maximumAgeMs: number }) => ({
  enableHighAccuracy: false,
  timeout: timeoutMs,
  maximumAge: maximumAgeMs,
})

const toCoordinates = ({ coords }: { coords: Coordinates }): Coordinates => ({
  latitude: coords.latitude,
  longitude: coords.longitude,
})

export function createBrowserPosition(): Position {
  return {
    current: request =>
      new Promise((resolve, reject) => {
        navigator.geolocation.getCurrentPosition(
          position => resolve(toCoordinates(position)),
          ({ message }) => reject(new Error(message)),
          options(request),
        )
      }),
  }
}

export function createCapacitorPosition(): Position {
  return {
    current: async request => toCoordinates(await Geolocation.getCurrentPosition(options(request))),
  }
}
