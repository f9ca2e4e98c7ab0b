using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the mass centre and the inertia of a body made of several solids, as if all were of one material.</summary>
internal static class MassProperties
{
    /// <summary>
    /// As a fraction of the cube of the shape's reach: even a flat shape can seem to have up to this much volume, because of rounding.
    /// </summary>
    private const float Rounding = 2e-7f;

    /// <summary>Computes where the mass centre of several parts lies, and how hard it is to turn them about it.</summary>
    /// <param name="inertia">About the mass centre, for a mass of 1.</param>
    public static void Parts(List<Part> parts, out Vector3 center, out JSymmetricMatrix inertia)
    {
        var volume = 0f;
        var weightedCenters = Vector3.Zero;
        var boxCenters = Vector3.Zero;
        var widest = 0f;
        var count = 0;
        var inertiaAboutOrigin = JSymmetricMatrix.Zero;
        foreach (var part in parts)
        {
            if (part.Solid.IsTrigger) continue;
            var shape = part.Solid.Shape;
            MeasureShape(shape, out var shapeInertia, out var shapeCenter, out var shapeVolume);
            var position = part.Position + Vector3.Transform(shapeCenter, part.Rotation);
            var turnedInertia = JSymmetricMatrix.Transform(shapeInertia, JMatrix.CreateFromQuaternion(part.Rotation));
            var partInertia = JSymmetricMatrix.Add(turnedInertia, InertiaOfPoint(shapeVolume, position));
            inertiaAboutOrigin = JSymmetricMatrix.Add(inertiaAboutOrigin, partInertia);
            weightedCenters += position * shapeVolume;
            volume += shapeVolume;
            boxCenters += part.Position + Vector3.Transform((shape.Min + shape.Max) / 2, part.Rotation);
            widest = MathF.Max(widest, Vector3.Distance(shape.Min, shape.Max));
            count++;
        }

        center = weightedCenters / volume;
        var inertiaAboutCenter = JSymmetricMatrix.Subtract(inertiaAboutOrigin, InertiaOfPoint(volume, center));
        inertia = WithLeastInertia(JSymmetricMatrix.Multiply(inertiaAboutCenter, 1 / volume));
        if (volume > 0 && IsAboveZero(inertia)) return;

        // If all parts are flat, each counts the same. That also goes for an uneven sheet that has some volume but an inertia so wrong that
        // the sheet would turn against each push and fly off.
        center = boxCenters / Math.Max(count, 1);

        // A wider body must be harder to turn, here like a rod. Otherwise the ground's first push would turn it right through the ground.
        inertia = WithLeastInertia(JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, MathF.Max(widest * widest / 12, 1)));
    }

    /// <summary>Adds a little inertia about every axis; otherwise needles and sheets would spin up without end.</summary>
    private static JSymmetricMatrix WithLeastInertia(in JSymmetricMatrix inertia)
    {
        var aboutEveryAxis = JSymmetricMatrix.CreateScale(1, 1, 1);
        return JSymmetricMatrix.Add(inertia, JSymmetricMatrix.Multiply(aboutEveryAxis, MathF.Max(inertia.Trace() * 0.01f, 1e-6f)));
    }

    /// <summary>About every axis. This is so if all determinants of the matrix's upper left corners are (Sylvester's criterion).</summary>
    private static bool IsAboveZero(in JSymmetricMatrix inertia) =>
        inertia.M11 > 0 && inertia.M11 * inertia.M22 > inertia.M21 * inertia.M21 && inertia.Determinant() > 0;

    /// <summary>The inertia about the shape's own mass centre, with its volume as mass.</summary>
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
        var hasVolume = volume > Rounding * shape.Reach * shape.Reach * shape.Reach;
        if (!hasVolume)
        {
            (inertia, center, volume) = (JSymmetricMatrix.Zero, Vector3.Zero, 0);
            return;
        }

        center = shapeCenter;
        inertia = JSymmetricMatrix.Subtract(inertia, InertiaOfPoint(volume, center));
    }

    /// <summary>The inertia of a mass in one point, about the origin.</summary>
    private static JSymmetricMatrix InertiaOfPoint(float mass, Vector3 position)
    {
        var distanceSquared = JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, position.LengthSquared());
        return JSymmetricMatrix.Multiply(JSymmetricMatrix.Subtract(distanceSquared, JSymmetricMatrix.Outer(position)), mass);
    }
}
