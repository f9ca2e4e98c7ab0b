using System.Numerics;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the point that a camera looks at, and the area that it sees, which the sun's shadow map has to cover.</summary>
internal static class ViewFocus
{
    private const float DefaultDistance = 19;
    private const float MaxDistance = 120;

    /// <summary>A marble is in the middle of the view if the cosine of its angle to the view's axis is at least this: 10 degrees.</summary>
    private const float MiddleCosine = 0.985f;

    /// <summary>In units. Objects this far above or below the point that the camera looks at still lie in the area.</summary>
    private const float HeightRange = 5;

    /// <summary>The length of the view, as a multiple of the distance to the point that the camera looks at.</summary>
    private const float LengthFactor = 2.2f;

    /// <summary>Returns the point that a camera looks at: usually the marble that it follows.</summary>
    public static Vector3 FindTarget(CameraView view, GpuStage? stage)
    {
        // A view along the ground meets it far away, but shows more of what is near.
        var distance = FindDistance(view, stage);
        var height = -view.Forward.Y * distance;
        return view.Eye + view.Forward * MathF.Min(distance, MathF.Max(DefaultDistance / 2, 2 * height));
    }

    /// <summary>Returns the centre of what a camera sees, and how far the visible area reaches from there along x and z.</summary>
    /// <param name="slant">The horizontal distance towards the sun per unit of height, along x and z.</param>
    public static (Vector3 Middle, float Reach) Find(CameraView view, GpuStage? stage, Vector2 slant)
    {
        var distance = FindDistance(view, stage);
        var ground = view.Eye.Y + view.Forward.Y * distance;
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        Matrix4x4.Invert(view.Frustum.ToClip, out var toWorld);
        foreach (var corner in (ReadOnlySpan<Vector2>)[new(-1, -1), new(1, -1), new(-1, 1), new(1, 1)])
        {
            // The ray along which the camera sees this corner of the picture.
            var start = ToWorld(corner, -1);
            var direction = Vector3.Normalize(ToWorld(corner, 1) - start);
            AddPointAt(ground + HeightRange);
            AddPointAt(ground);
            AddPointAt(ground - HeightRange);

            // Adds the point at which the ray reaches a height, moved along the sunlight to the height of the ground.
            void AddPointAt(float height)
            {
                var length = direction.Y < 0 ? (height - start.Y) / direction.Y : float.MaxValue;
                var point = start + direction * Math.Clamp(length, 0, distance * LengthFactor);
                var onGround = new Vector2(point.X, point.Z) + slant * (ground - point.Y);
                low = Vector2.Min(low, onGround);
                high = Vector2.Max(high, onGround);
            }
        }

        var middle = (low + high) / 2;
        var size = high - low;
        return (new Vector3(middle.X, ground, middle.Y), MathF.Max(size.X, size.Y) / 2);

        Vector3 ToWorld(Vector2 corner, float depth)
        {
            var point = Vector4.Transform(new Vector4(corner, depth, 1), toWorld);
            return new Vector3(point.X, point.Y, point.Z) / point.W;
        }
    }

    private static float FindDistance(CameraView view, GpuStage? stage) => MarbleDistance(view) ?? GroundDistance(view, stage);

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
