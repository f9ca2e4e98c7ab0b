using Rollendra.Engine.Physics;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

public static partial class OtherExtensions
{
    /// <summary>How hard a collision hits, along the middle of its contacts.</summary>
    public static Vector3 ComputeImpulse(this Collision collision, float mass)
    {
        var normal = Vector3.Zero;

        // Called for each contact in each step: an enumerator would be garbage every time.
        for (var i = 0; i < collision.Contacts.Count; i++) normal += collision.Contacts[i].Normal;
        normal /= collision.Contacts.Count;
        return normal * (Vector3.Dot(normal, collision.RelativeVelocity) * mass);
    }

    /// <summary>Cuts a tall box from below until it is no taller than wide or deep.</summary>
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

    /// <summary>Against the clock from the bottom left.</summary>
    public static Vector2[] ToUvs(this Sprite sprite)
    {
        var rect = sprite.ToUvRect();
        return [rect.Min, new(rect.XMax, rect.YMin), rect.Max, new(rect.XMin, rect.YMax)];
    }

    public static Vector2 ToVector2(this Resolution resolution) => new(resolution.Width, resolution.Height);
}
