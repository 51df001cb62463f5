/** Camera position and fog for each kind of screen. Lengths are in world units, angles in degrees. */

export interface CameraSettings {
  fov: number;
  /** Height above the deck. */
  y: number;
  /** Distance behind the deck's centre. */
  z: number;
  /** Height of the point that the camera looks at. */
  lookY: number;
  fogNear: number;
  fogFar: number;
}

export const CAMERA_SETTINGS = {
  desktop: { fov: 66, y: 17.6, z: 22.2, lookY: 0.05, fogNear: 24, fogFar: 128 },
  desktopWide: { fov: 63, y: 17.0, z: 21.8, lookY: 0.05, fogNear: 24, fogFar: 132 },
  mobileLandscape: { fov: 58, y: 11.8, z: 15.5, lookY: 0, fogNear: 22, fogFar: 132 },
  mobilePortrait: { fov: 70, y: 15, z: 20, lookY: -0.1, fogNear: 22, fogFar: 140 },
} as const satisfies Record<string, CameraSettings>;

/**
 * The camera moves by this share of the ship's position; by more toward the viewer (`zNear`), where the edge of the
 * deck would otherwise be off screen. `smooth` is the share of the remaining distance that it covers per step.
 */
export const CAMERA_FOLLOW = { x: 0.34, z: 0.3, zNear: 0.52, smooth: 0.06 };
