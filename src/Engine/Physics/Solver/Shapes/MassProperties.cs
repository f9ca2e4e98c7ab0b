using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Computes the centre of mass and the inertia tensor of a body. All its parts have the same density.</summary>
internal static class MassProperties
{
    /// <summary>
    /// A shape counts as flat if its volume is less than this fraction of <see cref="CollisionShape.Reach"/> cubed. Such a volume is only a
    /// rounding error.
    /// </summary>
    private const float MinVolume = 2e-7f;

    /// <param name="center">The centre of mass in the body's local space.</param>
    /// <param name="inertia">The inertia tensor about the centre of mass, for a mass of 1.</param>
    public static void Compute(List<Part> parts, out Vector3 center, out JSymmetricMatrix inertia)
    {
        var volume = 0f;
        var weightedCenters = Vector3.Zero;
        var inertiaAboutOrigin = JSymmetricMatrix.Zero;
        foreach (var part in parts)
        {
            if (part.Solid.IsTrigger) continue;
            MeasureShape(part.Solid.Shape, out var shapeInertia, out var shapeCenter, out var shapeVolume);
            var position = part.Position + Vector3.Transform(shapeCenter, part.Rotation);
            var turnedInertia = JSymmetricMatrix.Transform(shapeInertia, JMatrix.CreateFromQuaternion(part.Rotation));
            var partInertia = JSymmetricMatrix.Add(turnedInertia, InertiaOfPoint(shapeVolume, position));
            inertiaAboutOrigin = JSymmetricMatrix.Add(inertiaAboutOrigin, partInertia);
            weightedCenters += position * shapeVolume;
            volume += shapeVolume;
        }

        // Without any volume, this gives NaN, and the fallback is used.
        center = weightedCenters / volume;
        var inertiaAboutCenter = JSymmetricMatrix.Subtract(inertiaAboutOrigin, InertiaOfPoint(volume, center));
        inertia = WithMinInertia(JSymmetricMatrix.Multiply(inertiaAboutCenter, 1 / volume));
        if (volume > 0 && IsPositiveDefinite(inertia)) return;

        // All parts are flat, or almost flat: then the volume is so small that rounding errors make the inertia invalid.
        ComputeForFlatParts(parts, out center, out inertia);
    }

    /// <summary>Gives each part the same weight, and estimates the inertia from the size of the largest part.</summary>
    private static void ComputeForFlatParts(List<Part> parts, out Vector3 center, out JSymmetricMatrix inertia)
    {
        var boxCenters = Vector3.Zero;
        var greatestSize = 0f;
        var count = 0;
        foreach (var part in parts)
        {
            if (part.Solid.IsTrigger) continue;
            var shape = part.Solid.Shape;
            boxCenters += part.Position + Vector3.Transform((shape.Min + shape.Max) / 2, part.Rotation);
            greatestSize = MathF.Max(greatestSize, Vector3.Distance(shape.Min, shape.Max));
            count++;
        }

        center = boxCenters / Math.Max(count, 1);

        // Use the inertia of a rod, length² / 12, about every axis, but at least 1. With less, a large sheet that hits the ground would
        // spin so fast that it passes through.
        var rodInertia = greatestSize * greatestSize / 12;
        inertia = WithMinInertia(JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, MathF.Max(rodInertia, 1)));
    }

    /// <summary>Adds a little inertia about every axis. Otherwise, contacts would make needles and sheets spin faster and faster.</summary>
    private static JSymmetricMatrix WithMinInertia(in JSymmetricMatrix inertia)
    {
        var aboutEveryAxis = JSymmetricMatrix.CreateScale(1, 1, 1);
        return JSymmetricMatrix.Add(inertia, JSymmetricMatrix.Multiply(aboutEveryAxis, MathF.Max(inertia.Trace() * 0.01f, 1e-6f)));
    }

    /// <summary>Whether the inertia about every axis is positive, by Sylvester's criterion.</summary>
    private static bool IsPositiveDefinite(in JSymmetricMatrix inertia) =>
        inertia.M11 > 0 && inertia.M11 * inertia.M22 > inertia.M21 * inertia.M21 && inertia.Determinant() > 0;

    /// <summary>Returns the inertia tensor about the shape's own centre of mass, for a density of 1.</summary>
    private static void MeasureShape(CollisionShape shape, out JSymmetricMatrix inertia, out Vector3 center, out float volume)
    {
        if (shape is BoxShape box)
        {
            // About its x axis, a box has the inertia mass * (half y² + half z²) / 3.
            var squares = box.Half * box.Half / 3;
            volume = 8 * box.Half.X * box.Half.Y * box.Half.Z;
            inertia = JSymmetricMatrix.CreateScale(
                volume * (squares.Y + squares.Z), volume * (squares.X + squares.Z), volume * (squares.X + squares.Y));
            center = Vector3.Zero;
            return;
        }

        ShapeHelper.CalculateMassInertia(shape, out inertia, out var shapeCenter, out volume, subdivisions: 2);
        var hasVolume = volume > MinVolume * shape.Reach * shape.Reach * shape.Reach;
        if (!hasVolume)
        {
            (inertia, center, volume) = (JSymmetricMatrix.Zero, Vector3.Zero, 0);
            return;
        }

        center = shapeCenter;
        inertia = JSymmetricMatrix.Subtract(inertia, InertiaOfPoint(volume, center));
    }

    /// <summary>Returns the inertia tensor of a point mass about the origin.</summary>
    private static JSymmetricMatrix InertiaOfPoint(float mass, Vector3 position)
    {
        var distanceSquared = JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, position.LengthSquared());
        return JSymmetricMatrix.Multiply(JSymmetricMatrix.Subtract(distanceSquared, JSymmetricMatrix.Outer(position)), mass);
    }
}
