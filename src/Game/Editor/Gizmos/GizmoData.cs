namespace Rollendra.Game.Editor;

/// <summary>What the level editor can draw for a component.</summary>
public enum GizmoType { None, Mesh, Circle, Line }

/// <summary>What a component wants to be drawn for it in the level editor.</summary>
/// <param name="Parmaters">By their names, such as "color" or "radius"; what they mean depends on the type.</param>
public sealed record GizmoData(GizmoType Type, Dictionary<string, object> Parmaters);
