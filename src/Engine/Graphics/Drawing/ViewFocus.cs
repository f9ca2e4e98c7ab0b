using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the point that a camera looks at. The sun's shadow map is laid around it.</summary>
internal static class ViewFocus
{
    private const float DefaultDistance = 19;
    private const float MaxDistance = 120;

    /// <summary>The least cosine of the angle between the view's axis and a marble that counts as being in the middle.</summary>
    private const float MiddleCosine = 0.985f;

    /// <summary>The reach around the point, compared with half the width that is seen there.</summary>
    private const float ReachFactor = 1.6f;

    /// <summary>The point on which a view is centred, and how far around it the view reaches.</summary>
    public static (Vector3 Middle, float Reach) Find(CameraView view, GpuStage? stage)
    {
        var distance = MarbleDistance(view) ?? GroundDistance(view, stage);
        var halfWidth = view.Camera.Orthographic
            ? view.Camera.OrthographicSize * view.Camera.Aspect
            : distance * MathF.Tan(CameraView.HalfInRadians(view.Camera.FieldOfView)) * view.Camera.Aspect;

        // A slanting view shows more ground beyond its middle than in front of it.
        var horizontal = view.Forward with { Y = 0 };
        var length = horizontal.Length();
        var isSlanting = length > 1e-3f;
        var shift = isSlanting ? horizontal / length * (distance * 0.13f) : Vector3.Zero;
        return (view.Eye + view.Forward * distance + shift, halfWidth * ReachFactor);
    }

    /// <summary>The distance to the marble in the middle of the view, which the camera is taken to follow; null if there is none.</summary>
    private static float? MarbleDistance(CameraView view)
    {
        float? found = null;
        var highestCosine = MiddleCosine;
        foreach (var marble in VisibleWorld.Marbles)
        {
            var toMarble = (Vector3)marble.Transform.Position - view.Eye;
            var distance = Vector3.Dot(toMarble, view.Forward);
            var cosine = distance / MathF.Max(toMarble.Length(), 0.001f);
            if (cosine < highestCosine || (view.Mask & 1u << marble.SceneObject.Layer) == 0) continue;
            highestCosine = cosine;
            found = distance;
        }

        return found;
    }

    /// <summary>The distance at which the view's axis meets the ground, which is taken to lie halfway up the stage.</summary>
    private static float GroundDistance(CameraView view, GpuStage? stage)
    {
        var isLevel = view.Forward.Y > -0.05f;
        if (isLevel) return DefaultDistance;
        var ground = stage == null ? 0 : stage.Light.Origin.Y + stage.Light.Size.Y * stage.Light.CellSize * 0.5f;
        return Math.Clamp((ground - view.Eye.Y) / view.Forward.Y, DefaultDistance / 2, MaxDistance);
    }
}
