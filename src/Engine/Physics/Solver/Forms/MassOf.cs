using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the mass centre and the inertia of a body made of several solids, as if all were of one material.</summary>
internal static class MassOf
{
    /// <summary>
    /// As a fraction of the cube of the form's reach: even a flat form can seem to have up to this much volume, because of rounding.
    /// </summary>
    private const float Rounding = 2e-7f;

    /// <param name="inertia">About the mass centre, for a mass of 1.</param>
    public static void Parts(List<Part> parts, out Vector3 center, out JSymmetricMatrix inertia)
    {
        var volume = 0f;
        var weighted = Vector3.Zero;
        var middles = Vector3.Zero;
        var width = 0f;
        var count = 0;
        var sum = JSymmetricMatrix.Zero;
        foreach (var part in parts)
        {
            if (part.Solid.IsTrigger) continue;
            var form = part.Solid.Form;
            OfForm(form, out var own, out var middle, out var size);
            var place = part.Place + Vector3.Transform(middle, part.Turn);
            var turned = JSymmetricMatrix.Transform(own, JMatrix.CreateFromQuaternion(part.Turn));
            sum = JSymmetricMatrix.Add(sum, JSymmetricMatrix.Add(turned, Shifted(size, place)));
            weighted += place * size;
            volume += size;
            middles += part.Place + Vector3.Transform((form.Min + form.Max) / 2, part.Turn);
            width = MathF.Max(width, Vector3.Distance(form.Min, form.Max));
            count++;
        }

        center = weighted / volume;
        inertia = Steadied(JSymmetricMatrix.Multiply(JSymmetricMatrix.Subtract(sum, Shifted(volume, center)), 1 / volume));
        if (volume > 0 && IsAboveZero(inertia)) return;

        // If all parts are flat, each counts the same. That also goes for an uneven sheet that has some volume but an inertia so wrong that
        // the sheet would turn against each push and fly off.
        center = middles / Math.Max(count, 1);

        // A wider body must be harder to turn. Otherwise the first push of the ground would turn it right through the ground.
        inertia = Steadied(JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, MathF.Max(width * width / 12, 1)));
    }

    /// <summary>Adds a little inertia about every axis; otherwise needles and sheets would spin up without end.</summary>
    private static JSymmetricMatrix Steadied(in JSymmetricMatrix inertia)
    {
        var least = JSymmetricMatrix.CreateScale(1, 1, 1);
        return JSymmetricMatrix.Add(inertia, JSymmetricMatrix.Multiply(least, MathF.Max(inertia.Trace() * 0.01f, 1e-6f)));
    }

    /// <summary>About every axis.</summary>
    private static bool IsAboveZero(in JSymmetricMatrix inertia) =>
        inertia.M11 > 0 && inertia.M11 * inertia.M22 > inertia.M21 * inertia.M21 && inertia.Determinant() > 0;

    /// <summary>The inertia about the form's own mass centre, with its volume as mass.</summary>
    private static void OfForm(Form form, out JSymmetricMatrix inertia, out Vector3 center, out float volume)
    {
        if (form is BoxForm box)
        {
            var square = box.Half * box.Half / 3;
            volume = 8 * box.Half.X * box.Half.Y * box.Half.Z;
            inertia = JSymmetricMatrix.CreateScale(
                volume * (square.Y + square.Z), volume * (square.X + square.Z), volume * (square.X + square.Y));
            center = Vector3.Zero;
            return;
        }

        ShapeHelper.CalculateMassInertia(form, out inertia, out var middle, out volume, 2);
        if (!(volume > Rounding * form.Reach * form.Reach * form.Reach))
        {
            (inertia, center, volume) = (JSymmetricMatrix.Zero, Vector3.Zero, 0);
            return;
        }

        center = middle;
        inertia = JSymmetricMatrix.Subtract(inertia, Shifted(volume, center));
    }

    /// <summary>What a mass at a distance adds to the inertia.</summary>
    private static JSymmetricMatrix Shifted(float mass, Vector3 place)
    {
        var allRound = JSymmetricMatrix.Multiply(JSymmetricMatrix.Identity, place.LengthSquared());
        return JSymmetricMatrix.Multiply(JSymmetricMatrix.Subtract(allRound, JSymmetricMatrix.Outer(place)), mass);
    }
}
