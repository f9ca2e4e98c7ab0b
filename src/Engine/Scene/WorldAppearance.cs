using System.Numerics;
using Quaternion = Rollendra.Engine.Maths.Quaternion;

namespace Rollendra.Engine.Scene;

/// <summary>
/// The pose and scale of an object in the world, to keep them when it gets another parent. If that parent skews the object, this isn't
/// fully possible: only the lengths of its sides are kept. It gets its old shape back when it leaves the parent.
/// </summary>
internal readonly struct WorldAppearance(Transform of)
{
    /// <summary>No rotation, and half a turn about each axis.</summary>
    private static readonly Quaternion[] halfTurns = [Quaternion.Identity, new(1, 0, 0, 0), new(0, 1, 0, 0), new(0, 0, 1, 0)];

    private readonly Vector3 position = of.Position;
    private readonly Quaternion rotation = of.Rotation;
    private readonly (Quaternion Rotation, float Mirror) oldParent = OrientationOf(of.Parent);
    private readonly Quaternion localRotation = of.LocalRotation;
    private readonly Vector3 localScale = of.LocalScale;
    private readonly Vector3 oldStretch = StretchOf(of.Parent, of.LocalRotation);

    /// <summary>Applies this pose and scale to an object: the same one after it has got a new parent, or another one.</summary>
    public void ApplyTo(Transform target)
    {
        target.SetPositionAndRotation(position, rotation);

        // Mirroring two axes looks like half a turn about the third, so several combinations of rotation and scale look the same. Use the
        // rotation nearest to the old one, because a fan, for example, blows in the direction of its rotation.
        var newParent = OrientationOf(target.Parent);
        var sameLook = newParent.Rotation.Inverse * (oldParent.Rotation * localRotation);
        var halfTurn = NearestHalfTurn(sameLook.Inverse * target.LocalRotation);
        target.LocalRotation = sameLook * halfTurn;

        // Half a turn about one axis negates the scale along the other two.
        var scale = halfTurn * localScale;

        // Compensate for the differences between the parents: one of them may be mirrored, and they may stretch the object differently.
        var mirror = newParent.Mirror * oldParent.Mirror;
        var stretch = oldStretch / StretchOf(target.Parent, target.LocalRotation);
        target.LocalScale = scale * mirror * stretch;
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
    /// Splits the orientation of an object and its parents into a rotation and a factor. Mirroring two axes equals half a turn about the
    /// third, and becomes part of the rotation. What remains is either nothing (1) or a mirroring of all three axes (-1).
    /// </summary>
    public static (Quaternion Rotation, float Mirror) OrientationOf(Transform? item)
    {
        if (item is null) return (Quaternion.Identity, 1);
        var parent = OrientationOf(item.Parent);
        var signs = Vector3.CopySign(Vector3.One, item.LocalScale);
        var mirror = signs.X * signs.Y * signs.Z;

        // If one or three axes are mirrored, the factor takes over a mirroring of all three. Two or no mirrored axes are left, which equals
        // half a turn or no rotation.
        Quaternion halfTurn = System.Numerics.Quaternion.CreateFromRotationMatrix(Matrix4x4.CreateScale(signs * mirror));
        return (parent.Rotation * (item.LocalRotation * halfTurn), parent.Mirror * mirror);
    }

    private static Quaternion NearestHalfTurn(Quaternion rotation)
    {
        // The nearer two rotations are, the larger is the absolute value of their dot product. Of two that are equally near, the first one
        // is used. Without the tolerance, rounding errors would decide.
        const float tolerance = 0.001f;
        var nearest = halfTurns[0];
        foreach (var halfTurn in halfTurns)
        {
            var nearness = MathF.Abs(Quaternion.Dot(halfTurn, rotation));
            if (nearness > MathF.Abs(Quaternion.Dot(nearest, rotation)) + tolerance) nearest = halfTurn;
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
                side = ancestor.LocalRotation * (side * ReplaceZeros(ancestor.LocalScale));
            return side.Length();
        }

        // No scale of the object can compensate for a parent's scale of 0, so that is ignored.
        static Vector3 ReplaceZeros(Vector3 scale) => Vector3.ConditionalSelect(Vector3.Equals(scale, Vector3.Zero), Vector3.One, scale);
    }
}
