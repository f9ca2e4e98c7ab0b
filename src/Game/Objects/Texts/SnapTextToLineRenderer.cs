using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Keeps the label of a line on the side nearest to the level editor's camera, and turns it to the camera.</summary>
public sealed class SnapTextToLineRenderer : Component, IBuilderOnly
{
    /// <summary>Set by the template.</summary>
    public WorldText text = null!;

    public LineRenderer? LineRenderer { get; set; }

    public string Label { get => text.Text; set => text.Text = value; }

    public Color Color { get => text.Color; set => text.Color = value; }

    protected override void Update()
    {
        if (LineRenderer is not { IsAlive: true } line || Camera.Main?.Transform is not { } eye) return;
        var points = line.InLocalSpace ? Array.ConvertAll(line.Points, line.Transform.TransformPoint) : line.Points;
        if (points.Length > 1 && FindNearest(points, eye) is { } nearest) Transform.Position = nearest;
        Transform.Rotation = Quaternion.LookRotation(eye.Forward, Vector3.Up);
    }

    /// <summary>
    /// Returns the point of the line that is straight above or below its middle on the screen, or null. If there are several, returns the
    /// one nearest to the camera.
    /// </summary>
    private static Vector3? FindNearest(Vector3[] points, Transform eye)
    {
        // On the screen, this plane is a vertical line through the middle.
        var plane = new Plane(Vector3.Cross(points.Average() - eye.Position, eye.Up), eye.Position);
        Vector3? nearest = null;
        for (var i = 0; i + 1 < points.Length; i++)
        {
            if (plane.Intersect(points[i], points[i + 1]) is not { } crossing) continue;
            if (nearest is not { } best || crossing.Distance(eye.Position) < best.Distance(eye.Position)) nearest = crossing;
        }

        return nearest;
    }
}
