namespace Rollendra.Game.Editor;

/// <summary>The shapes that the level editor can draw for a component.</summary>
public enum GizmoType { None, Mesh, Circle, Line }

/// <summary>Describes a shape that the level editor draws for a component.</summary>
/// <param name="Parmaters">Values by name, such as "color" or "radius". Which names are supported depends on the type.</param>
public sealed record GizmoData(GizmoType Type, Dictionary<string, object> Parmaters);
