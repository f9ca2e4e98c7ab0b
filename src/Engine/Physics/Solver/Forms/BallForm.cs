/*
 * Answers shape queries for a ball centred on its own origin, so turning it changes nothing and
 * BoxAt can ignore the rotation.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

internal sealed class BallForm(float radius) : Form(new Vector3(-radius), new Vector3(radius))
{
    public float Radius { get; private set; } = radius;

    /// <summary>Only allowed while no solid uses this form.</summary>
    public BallForm Resize(float size)
    {
        Radius = size;
        // Min, Max and Reach must follow the radius, since BoxAt builds on them.
        Cover(new Vector3(-size), new Vector3(size));
        return this;
    }

    public override void SupportMap(in JVector direction, out JVector result) =>
        SupportPrimitives.CreateSphere(Radius).SupportMap(direction, out result);

    public override JBoundingBox BoxAt(Vector3 position, Quaternion turn) => new(position + Min, position + Max);

    public override bool Ray(Vector3 from, Vector3 way, float most, out float part, out Vector3 normal)
    {
        (part, normal) = (0, default);
        var length = way.Length();
        var ahead = way / length;
        // Distance along the ray to its point nearest the centre: from (0,0,5), way (0,0,-10) and
        // radius 1 give along 5, distance 4, part 0.4.
        var along = -Vector3.Dot(from, ahead);
        var aside = (from + ahead * along).LengthSquared();
        if (along <= 0 || aside > Radius * Radius) return false;

        var distance = along - MathF.Sqrt(Radius * Radius - aside);
        part = distance / length;
        normal = Vector3.Normalize(from + ahead * distance);
        // A start inside makes distance negative; a zero way makes it NaN, which fails too.
        return distance > 0 && part <= most;
    }
}
