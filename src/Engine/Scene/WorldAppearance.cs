using System.Numerics;
using Quaternion = Rollendra.Engine.Maths.Quaternion;

namespace Rollendra.Engine.Scene;

/// <summary>
/// Remembers how an object looks in the world, so that it can look the same below another parent. Where that parent would skew it, no
/// rotation and scale can prevent this: then the object's sides keep their lengths, and it looks as before once it is moved out again.
/// </summary>
internal readonly struct WorldAppearance(Transform of)
{
    /// <summary>No rotation, and half a turn about each axis.</summary>
    private static readonly Quaternion[] halfTurns = [Quaternion.Identity, new(1, 0, 0, 0), new(0, 1, 0, 0), new(0, 0, 1, 0)];

    private readonly Vector3 position = of.Position;
    private readonly Quaternion rotation = of.Rotation;
    private readonly (Quaternion Rotation, float Mirror) oldParent = LookOf(of.Parent);
    private readonly Quaternion localRotation = of.LocalRotation;
    private readonly Vector3 localScale = of.LocalScale;
    private readonly Vector3 oldStretch = StretchOf(of.Parent, of.LocalRotation);

    /// <summary>Makes an object with another parent, or another object, look like this.</summary>
    public void ApplyTo(Transform target)
    {
        target.SetPositionAndRotation(position, rotation);

        // Mirroring two axes looks like half a turn about the third, so several rotations give the same look. The one nearest to the old
        // rotation is taken, because a fan, for example, blows in the direction of its rotation.
        var newParent = LookOf(target.Parent);
        var sameLook = newParent.Rotation.Inverse * (oldParent.Rotation * localRotation);
        var halfTurn = NearestHalfTurn(sameLook.Inverse * target.LocalRotation);
        target.LocalRotation = sameLook * halfTurn;

        // Rotating the scale by the half turn changes the signs of the two axes that the half turn mirrors.
        var newStretch = StretchOf(target.Parent, target.LocalRotation);
        target.LocalScale = halfTurn * localScale * (newParent.Mirror * oldParent.Mirror) * (oldStretch / newStretch);
    }

    /// <summary>The rotation that comes nearest to a matrix.</summary>
    public static Quaternion NearestRotation(Matrix4x4 matrix)
    {
        // Polar decomposition: averaging a matrix with the transpose of its inverse brings all scales nearer
        // to 1, until only the rotation is left.
        const int maxRounds = 60;
        var rotation = matrix with { Translation = default };
        for (var i = 0; i < maxRounds && Matrix4x4.Invert(rotation, out var inverse); i++)
            rotation = (rotation + Matrix4x4.Transpose(inverse)) * 0.5f;
        return System.Numerics.Quaternion.CreateFromRotationMatrix(rotation);
    }

    /// <summary>
    /// Combines the rotations and mirrored axes of an object and its parents into one rotation, and -1 if all three axes are mirrored as
    /// well. This is possible because mirroring two axes equals half a turn about the third.
    /// </summary>
    public static (Quaternion Rotation, float Mirror) LookOf(Transform? item)
    {
        if (item is null) return (Quaternion.Identity, 1);
        var parent = LookOf(item.Parent);
        var signs = Vector3.CopySign(Vector3.One, item.LocalScale);
        var mirror = signs.X * signs.Y * signs.Z;
        Quaternion halfTurn = System.Numerics.Quaternion.CreateFromRotationMatrix(Matrix4x4.CreateScale(signs * mirror));
        return (parent.Rotation * (item.LocalRotation * halfTurn), parent.Mirror * mirror);
    }

    private static Quaternion NearestHalfTurn(Quaternion rotation)
    {
        // The nearer two rotations are, the larger is the absolute value of their dot product.
        const float clearlyNearer = 0.001f;
        var nearest = halfTurns[0];
        foreach (var halfTurn in halfTurns)
        {
            var nearness = MathF.Abs(Quaternion.Dot(halfTurn, rotation));
            if (nearness > MathF.Abs(Quaternion.Dot(nearest, rotation)) + clearlyNearer) nearest = halfTurn;
        }

        return nearest;
    }

    /// <summary>How much the parents stretch each side of an object with the given rotation.</summary>
    private static Vector3 StretchOf(Transform? parent, Quaternion rotation)
    {
        return new(LengthOf(rotation * Vector3.UnitX), LengthOf(rotation * Vector3.UnitY), LengthOf(rotation * Vector3.UnitZ));

        float LengthOf(Vector3 side)
        {
            for (var ancestor = parent; ancestor is not null; ancestor = ancestor.Parent)
                side = ancestor.LocalRotation * (side * Unflattened(ancestor.LocalScale));
            return side.Length();
        }

        // In a parent with a scale of 0, a side along that axis would need an infinite scale to keep its
        // length. It keeps its own scale instead.
        static Vector3 Unflattened(Vector3 scale) => Vector3.ConditionalSelect(Vector3.Equals(scale, Vector3.Zero), Vector3.One, scale);
    }
}
