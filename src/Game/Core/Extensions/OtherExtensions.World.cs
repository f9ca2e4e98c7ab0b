using Rollendra.Engine.Physics;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

public static partial class OtherExtensions
{
    /// <summary>The impulse of a collision along the average normal of its contacts.</summary>
    public static Vector3 ComputeImpulse(this Collision collision, float mass)
    {
        var normal = Vector3.Zero;

        // Not a foreach, because this runs for each contact in each physics step, and the enumerator would be garbage every time.
        for (var i = 0; i < collision.Contacts.Count; i++) normal += collision.Contacts[i].Normal;
        normal /= collision.Contacts.Count;
        return normal * (Vector3.Dot(normal, collision.RelativeVelocity) * mass);
    }

    /// <summary>Cuts off the lower part of a tall box, so that its height is no more than its width or depth.</summary>
    public static Bounds CreateBoxFromBounds(this Bounds bounds)
    {
        var side = MathF.Max(bounds.Size.x, bounds.Size.z);
        return bounds.Size.y > side ? Bounds.FromMinMax(bounds.Min.SetY(bounds.Max.y - side), bounds.Max) : bounds;
    }

    /// <summary>Where the sprite lies in its texture, from 0 to 1.</summary>
    public static Rect ToUvRect(this Sprite sprite)
    {
        var size = new Vector2(sprite.Texture.Width, sprite.Texture.Height);
        return new Rect(sprite.Rect.Min / size, sprite.Rect.Size / size);
    }

    /// <summary>The corners of the sprite in its texture, counter-clockwise from the bottom left.</summary>
    public static Vector2[] ToUvs(this Sprite sprite)
    {
        var rect = sprite.ToUvRect();
        return [rect.Min, new(rect.XMax, rect.YMin), rect.Max, new(rect.XMin, rect.YMax)];
    }

    public static Vector2 ToVector2(this Resolution resolution) => new(resolution.Width, resolution.Height);
}
