using System.Numerics;
using Quaternion = Rollendra.Engine.Maths.Quaternion;

namespace Rollendra.Engine.Scene;

/// <summary>
/// Remembers how an object looks in the world, so that it can look the same below another parent. Where that parent would skew it, no
/// rotation and scale can prevent this: then the object's sides keep their lengths, and it looks as before once it is moved out again.
/// </summary>
internal readonly struct Stance(Transform of)
{
    /// <summary>No rotation, and half a turn about each axis.</summary>
    private static readonly Quaternion[] halfTurns = [Quaternion.Identity, new(1, 0, 0, 0), new(0, 1, 0, 0), new(0, 0, 1, 0)];

    private readonly Vector3 position = of.Position;
    private readonly Quaternion rotation = of.Rotation;
    private readonly (Quaternion Turn, float Mirror) before = LookOf(of.Parent);
    private readonly Quaternion localRotation = of.LocalRotation;
    private readonly Vector3 localScale = of.LocalScale;
    private readonly Vector3 stretch = StretchOf(of.Parent, of.LocalRotation);

    public void Take(Transform to)
    {
        to.SetPositionAndRotation(position, rotation);

        // Mirroring two axes looks like half a turn about the third, so several rotations give the same look. The one nearest to the old
        // rotation is taken, because a fan, for example, blows in the direction of its rotation.
        var now = LookOf(to.Parent);
        var turn = now.Turn.Inverse * (before.Turn * localRotation);
        var half = NearestHalfTurn(turn.Inverse * to.LocalRotation);
        to.LocalRotation = turn * half;
        to.LocalScale = half * localScale * (now.Mirror * before.Mirror) * (stretch / StretchOf(to.Parent, to.LocalRotation));
    }

    /// <summary>The rotation that comes nearest to a matrix.</summary>
    public static Quaternion NearestTurn(Matrix4x4 matrix)
    {
        // Polar decomposition: averaging a matrix with the transpose of its inverse brings all scales nearer
        // to 1, until only the rotation is left.
        var turn = matrix with { Translation = default };
        for (var i = 0; i < 60 && Matrix4x4.Invert(turn, out var inverse); i++) turn = (turn + Matrix4x4.Transpose(inverse)) * 0.5f;
        return System.Numerics.Quaternion.CreateFromRotationMatrix(turn);
    }

    /// <summary>
    /// Combines the rotations and mirrored axes of an object and its parents into one rotation, and -1 if all three axes are mirrored as
    /// well. This is possible because mirroring two axes equals half a turn about the third.
    /// </summary>
    public static (Quaternion Turn, float Mirror) LookOf(Transform? of)
    {
        if (of is null) return (Quaternion.Identity, 1);
        var parent = LookOf(of.Parent);
        var signs = Vector3.CopySign(Vector3.One, of.LocalScale);
        var mirror = signs.X * signs.Y * signs.Z;
        Quaternion half = System.Numerics.Quaternion.CreateFromRotationMatrix(Matrix4x4.CreateScale(signs * mirror));
        return (parent.Turn * (of.LocalRotation * half), parent.Mirror * mirror);
    }

    private static Quaternion NearestHalfTurn(Quaternion turn)
    {
        var nearest = halfTurns[0];
        foreach (var half in halfTurns)
            if (MathF.Abs(Quaternion.Dot(half, turn)) > MathF.Abs(Quaternion.Dot(nearest, turn)) + 0.001f) nearest = half;
        return nearest;
    }

    /// <summary>How much the parents stretch each side of an object with the given rotation.</summary>
    private static Vector3 StretchOf(Transform? parent, Quaternion turn)
    {
        return new(LengthOf(turn * Vector3.UnitX), LengthOf(turn * Vector3.UnitY), LengthOf(turn * Vector3.UnitZ));

        float LengthOf(Vector3 side)
        {
            for (var at = parent; at is not null; at = at.Parent) side = at.LocalRotation * (side * Unflattened(at.LocalScale));
            return side.Length();
        }

        // In a parent with a scale of 0, a side along that axis would need an infinite scale to keep its
        // length. It keeps its own scale instead.
        static Vector3 Unflattened(Vector3 scale) => Vector3.ConditionalSelect(Vector3.Equals(scale, Vector3.Zero), Vector3.One, scale);
    }
}
