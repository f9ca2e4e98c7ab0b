using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the point that a camera looks at, which becomes the centre of the sun's shadow map.</summary>
internal static class ViewFocus
{
    private const float DefaultDistance = 19;
    private const float MaxDistance = 120;

    /// <summary>A marble is in the middle of the view if the cosine of its angle to the view's axis is at least this: 10 degrees.</summary>
    private const float MiddleCosine = 0.985f;

    /// <summary>The radius of the visible area, as a multiple of half the view's width at the distance of the focus.</summary>
    private const float ReachFactor = 1.6f;

    /// <summary>
    /// The centre of the visible ground is farther away than the point at which the view's axis meets it. This is the distance between
    /// both, as a fraction of the camera's distance.
    /// </summary>
    private const float ShiftFactor = 0.13f;

    /// <summary>Returns the centre of what a camera sees, and the radius of the visible area around it.</summary>
    public static (Vector3 Middle, float Reach) Find(CameraView view, GpuStage? stage)
    {
        var distance = MarbleDistance(view) ?? GroundDistance(view, stage);
        var halfWidth = view.Camera.Orthographic
            ? view.Camera.OrthographicSize * view.Camera.Aspect
            : distance * MathF.Tan(CameraView.HalfInRadians(view.Camera.FieldOfView)) * view.Camera.Aspect;

        // A camera that looks down at an angle sees more ground behind the point on its axis than in front of it.
        var horizontal = view.Forward with { Y = 0 };
        var length = horizontal.Length();
        var isSlanting = length > 1e-3f;
        var shift = isSlanting ? horizontal / length * (distance * ShiftFactor) : Vector3.Zero;
        return (view.Eye + view.Forward * distance + shift, halfWidth * ReachFactor);
    }

    /// <summary>Returns the distance to the marble in the middle of the view, which the camera probably follows, or null.</summary>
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

    /// <summary>Returns the distance at which the view's axis meets the ground. It is assumed to be halfway up the stage.</summary>
    private static float GroundDistance(CameraView view, GpuStage? stage)
    {
        var isLevel = view.Forward.Y > -0.05f;
        if (isLevel) return DefaultDistance;
        var ground = stage == null ? 0 : stage.Light.Origin.Y + stage.Light.Size.Y * stage.Light.CellSize * 0.5f;
        return Math.Clamp((ground - view.Eye.Y) / view.Forward.Y, DefaultDistance / 2, MaxDistance);
    }
}
