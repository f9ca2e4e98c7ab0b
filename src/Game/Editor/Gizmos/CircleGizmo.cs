/*
 * Builds a ring in its local XZ plane from a line renderer, and links a text from a template to
 * it. The constructor starts with a radius of 1; afterwards SetParam applies one named value per
 * call, and a new radius recomputes all points.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>A horizontal circle with a label.</summary>
public sealed class CircleGizmo : IGizmo
{
    private const int PointsPerUnit = 12;
    private const int MaxPoints = 1200;

    private readonly LineRenderer lineRenderer;
    private readonly SnapTextToLineRenderer snapText;

    public CircleGizmo(Transform parent)
    {
        lineRenderer = LineGizmo.MakeLine("Circle", parent);
        lineRenderer.Points = Circle(1);
        snapText = TemplateRegistry.Create("Snap Text To Line Renderer", lineRenderer.Transform).GetComponent<SnapTextToLineRenderer>()!;
        snapText.LineRenderer = lineRenderer;
    }

    public SceneObject GameObject => lineRenderer.SceneObject;

    public void SetParam(string key, object value)
    {
        switch (key)
        {
            case "width": lineRenderer.Width = (float)value; break;
            case "radius": lineRenderer.Points = Circle((float)value); break;
            case "color": lineRenderer.Color = snapText.Color = (Color)value; break;
            case "label": snapText.Label = (string)value; break;
        }
    }

    /// <summary>Returns the points of a closed circle: the last one equals the first. Returns none if the circle is too small.</summary>
    private static Vector3[] Circle(float radius)
    {
        // Larger circles get more points: a radius of 1 gives 12, and from 100 up the limit of
        // 1200 holds. A radius of 0.1 gives 1.2, cut to 1, so the method returns early and never
        // divides by count - 1 = 0.
        var count = (int)Math.Clamp(radius * PointsPerUnit, 1, MaxPoints);
        if (count < 2) return [];

        var points = new Vector3[count];
        for (var i = 0; i < count; i++)
        {
            var angle = MathF.Tau * i / (count - 1);
            points[i] = new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)) * radius;
        }

        return points;
    }
}
