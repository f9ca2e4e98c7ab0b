/*
 * Wraps a line renderer whose points, width, color and coordinate space are set through SetParam.
 * MakeLine does the basic setup, and CircleGizmo calls it too, so a change there affects both
 * shapes.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>A line through a list of points. It's flat and always faces the camera.</summary>
public sealed class LineGizmo(Transform parent) : IGizmo
{
    private const float DefaultWidth = 0.0625f;

    private readonly LineRenderer lineRenderer = MakeLine("Line", parent);

    public SceneObject GameObject => lineRenderer.SceneObject;

    public void SetParam(string key, object value)
    {
        switch (key)
        {
            case "path": lineRenderer.Points = [.. (IEnumerable<Vector3>)value]; break;
            case "width": lineRenderer.Width = (float)value; break;
            case "color": lineRenderer.Color = (Color)value; break;
            // The flag is inverted: true means that the points are world coordinates, so the line
            // no longer follows its parent. Without this key, the local space chosen in MakeLine
            // stays.
            case "world": lineRenderer.InLocalSpace = !(bool)value; break;
        }
    }

    /// <summary>Creates a line that is only visible in the editor.</summary>
    internal static LineRenderer MakeLine(string name, Transform parent)
    {
        var lineObject = new SceneObject(name, parent);
        lineObject.AddComponent<EditorGraphic>();
        lineObject.AddComponent<GameObjectEditorHandler>();
        var line = lineObject.AddComponent<LineRenderer>();
        line.SharedMaterial = new Material(Material.ParticlesUnlit);
        line.InLocalSpace = true;
        line.Width = DefaultWidth;
        line.ShadowCasting = ShadowCastingMode.Off;
        line.ReceiveShadows = false;
        return line;
    }
}
