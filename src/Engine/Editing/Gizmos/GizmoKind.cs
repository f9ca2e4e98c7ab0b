namespace Rollendra.Engine.Editing;

/// <summary>What dragging the handles does: move, rotate, stretch from the origin, or push one face of the box.</summary>
public enum GizmoKind { Translation, Rotation, Scale, VolumeScale }
