using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>What a collider is told about its contact with another one. Valid only while the handler runs.</summary>
public readonly struct ContactReport
{
    private readonly Touch touch;
    private readonly bool toFirst;

    internal ContactReport(Touch touch, bool toFirst, TouchPhase phase)
    {
        this.touch = touch;
        this.toFirst = toFirst;
        Phase = phase;
    }

    public TouchPhase Phase { get; }

    public Collider Other => toFirst ? touch.Second : touch.First;

    /// <summary>The other's velocity minus the receiver's, just before the solver acted: upwards for a ball that lands.</summary>
    public Vector3 RelativeVelocity => toFirst ? touch.Velocity : -touch.Velocity;

    public int PointCount => touch.Points.Count;

    public TouchPoint Point(int index)
    {
        var point = touch.Points[index];
        return toFirst ? point : point with { Normal = -point.Normal };
    }
}
