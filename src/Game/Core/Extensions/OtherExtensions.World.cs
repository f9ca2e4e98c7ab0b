using Rollendra.Engine.Physics;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

public static partial class OtherExtensions
{
    /// <summary>Returns the impulse of a collision along the average normal of its contacts.</summary>
    public static Vector3 ComputeImpulse(this Collision collision, float mass)
    {
        var normal = Vector3.Zero;

        // Not a foreach, because that would allocate an enumerator for each collision in each physics step.
        for (var i = 0; i < collision.Contacts.Count; i++) normal += collision.Contacts[i].Normal;
        normal /= collision.Contacts.Count;
        return normal * (Vector3.Dot(normal, collision.RelativeVelocity) * mass);
    }

    /// <summary>Cuts off the lower part of tall bounds, so that they aren't higher than their longer horizontal side.</summary>
    public static Bounds CreateBoxFromBounds(this Bounds bounds)
    {
        var side = MathF.Max(bounds.Size.x, bounds.Size.z);
        return bounds.Size.y > side ? Bounds.FromMinMax(bounds.Min.SetY(bounds.Max.y - side), bounds.Max) : bounds;
    }

    /// <summary>Returns the sprite's rectangle in its texture, in UV coordinates (0 to 1).</summary>
    public static Rect ToUvRect(this Sprite sprite)
    {
        var size = new Vector2(sprite.Texture.Width, sprite.Texture.Height);
        return new Rect(sprite.Rect.Min / size, sprite.Rect.Size / size);
    }

    /// <summary>Returns the UV coordinates of the sprite's corners, counter-clockwise from the bottom left.</summary>
    public static Vector2[] ToUvs(this Sprite sprite)
    {
        var rect = sprite.ToUvRect();
        return [rect.Min, new(rect.XMax, rect.YMin), rect.Max, new(rect.XMin, rect.YMax)];
    }

    public static Vector2 ToVector2(this Resolution resolution) => new(resolution.Width, resolution.Height);
}
