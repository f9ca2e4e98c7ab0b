using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Where the mass of a body made of several solids lies, if all are of one material.</summary>
internal static class MassOf
{
    /// <summary>In parts of a cube as long as the form's reach: rounding gives even a flat form up to this much volume.</summary>
    private const float Rounding = 2e-7f;

    /// <param name="inertia">About the mass centre, for a mass of 1.</param>
    public static void Parts(List<Part> parts, out Vector3 center, out JSymmetricMatrix inertia)
    {
        var volume = 0f;
        var weighted = Vector3.Zero;
        var middles = Vector3.Zero;
        var count = 0;
        var sum = JSymmetricMatrix.Zero;
        foreach (var part in parts)
        {
            if (part.Solid.IsTrigger) continue;
            OfForm(part.Solid.Form, out var own, out var middle, out var size);
            var place = part.Place + Vector3.Transform(middle, part.Turn);
            var turned = JSymmetricMatrix.Transform(own, JMatrix.CreateFromQuaternion(part.Turn));
            sum = JSymmetricMatrix.Add(sum, JSymmetricMatrix.Add(turned, Shifted(size, place)));
            weighted += place * size;
            volume += size;
            middles += place;
            count++;
        }

        // Where all is flat, each part counts the same.
        center = volume > 0 ? weighted / volume : middles / Math.Max(count, 1);
        inertia = volume > 0
            ? JSymmetricMatrix.Multiply(JSymmetricMatrix.Subtract(sum, Shifted(volume, center)), 1 / volume)
            : JSymmetricMatrix.Identity;

        // Needles and sheets would spin up without end.
        var least = JSymmetricMatrix.CreateScale(1, 1, 1);
        inertia = JSymmetricMatrix.Add(inertia, JSymmetricMatrix.Multiply(least, MathF.Max(inertia.Trace() * 0.01f, 1e-6f)));
    }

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
            (inertia, center, volume) = (JSymmetricMatrix.Zero, (form.Min + form.Max) / 2, 0);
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
