using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the point that a camera looks at. The sun's shadow map is laid around it.</summary>
internal static class ViewFocus
{
    private const float UsualDistance = 19;
    private const float Farthest = 120;

    public static (Vector3 Middle, float Reach) Find(CameraView view, GpuStage? stage)
    {
        var distance = MarbleDistance(view) ?? GroundDistance(view, stage);
        var half = view.Camera.Orthographic
            ? view.Camera.OrthographicSize * view.Camera.Aspect
            : distance * MathF.Tan(view.Camera.FieldOfView * MathF.PI / 360) * view.Camera.Aspect;

        // A slanting view shows more ground beyond its middle than in front of it.
        var level = view.Forward with { Y = 0 };
        var length = level.Length();
        var shift = length > 1e-3f ? level / length * (distance * 0.13f) : Vector3.Zero;
        return (view.Eye + view.Forward * distance + shift, half * 1.6f);
    }

    /// <summary>The distance to the marble in the middle of the view, which the camera is taken to follow; null if there is none.</summary>
    private static float? MarbleDistance(CameraView view)
    {
        float? found = null;
        var best = 0.985f;
        foreach (var marble in VisibleWorld.Marbles)
        {
            var way = (Vector3)marble.Transform.Position - view.Eye;
            var straight = Vector3.Dot(way, view.Forward) / MathF.Max(way.Length(), 0.001f);
            if (straight < best || (view.Mask & 1u << marble.SceneObject.Layer) == 0) continue;
            best = straight;
            found = Vector3.Dot(way, view.Forward);
        }

        return found;
    }

    private static float GroundDistance(CameraView view, GpuStage? stage)
    {
        if (view.Forward.Y > -0.05f) return UsualDistance;
        var ground = stage == null ? 0 : stage.Light.Origin.Y + stage.Light.Size.Y * stage.Light.Cell * 0.5f;
        return Math.Clamp((ground - view.Eye.Y) / view.Forward.Y, UsualDistance / 2, Farthest);
    }
}
