using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The shape of a solid in its own space, scale included. It never changes while solids share it.</summary>
internal abstract class Form(Vector3 min, Vector3 max) : ISupportMappable
{
    /// <summary>Flat things keep at least this thickness: a box without any has no sides to lie on.</summary>
    public const float Thinnest = 0.0002f;

    public Vector3 Min { get; private set; } = min;
    public Vector3 Max { get; private set; } = max;

    /// <summary>How far its farthest corner lies from the point about which it turns.</summary>
    public float Reach { get; private set; } = ReachOf(min, max);

    private static float ReachOf(Vector3 low, Vector3 high) => Vector3.Max(Vector3.Abs(low), Vector3.Abs(high)).Length();

    protected void Cover(Vector3 low, Vector3 high)
    {
        Min = low;
        Max = high;
        Reach = ReachOf(low, high);
    }

    /// <summary>The point farthest in a direction.</summary>
    public abstract void SupportMap(in JVector direction, out JVector result);

    public void GetCenter(out JVector point) => point = (Min + Max) * 0.5f;

    /// <summary>Where a ray enters the form, as a fraction of <paramref name="way"/>. A ray that starts inside finds nothing.</summary>
    public abstract bool Ray(Vector3 from, Vector3 way, float most, out float part, out Vector3 normal);

    public virtual JBoundingBox BoxAt(Vector3 position, Quaternion turn)
    {
        var half = (Max - Min) * 0.5f;
        var center = position + Vector3.Transform((Min + Max) * 0.5f, turn);
        var room = Vector3.Abs(Vector3.Transform(new Vector3(half.X, 0, 0), turn))
            + Vector3.Abs(Vector3.Transform(new Vector3(0, half.Y, 0), turn))
            + Vector3.Abs(Vector3.Transform(new Vector3(0, 0, half.Z), turn));
        return new JBoundingBox(center - room, center + room);
    }
}
