using System.Numerics;
using Quaternion = Rollendra.Engine.Maths.Quaternion;

namespace Rollendra.Engine.Scene;

/// <summary>
/// How an object stands in the world, for it to stand so below other parents. Where those push it aslant, no turn and scale can say that:
/// then its sides keep their lengths, and outside again it looks as it did.
/// </summary>
internal readonly struct Stance(Transform of)
{
    /// <summary>None, and one about each axis.</summary>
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

        // Half a turn more looks the same with two more axes mirrored. But a fan blows by its rotation: that stays as near as it can.
        var now = LookOf(to.Parent);
        var turn = now.Turn.Inverse * (before.Turn * localRotation);
        var half = NearestHalfTurn(turn.Inverse * to.LocalRotation);
        to.LocalRotation = turn * half;
        to.LocalScale = half * localScale * (now.Mirror * before.Mirror) * (stretch / StretchOf(to.Parent, to.LocalRotation));
    }

    /// <summary>The turn that comes nearest to what a matrix does.</summary>
    public static Quaternion NearestTurn(Matrix4x4 matrix)
    {
        // Halfway between a matrix and the transpose of its inverse, all stretches are nearer to 1. In the end only the turn is left.
        var turn = matrix with { Translation = default };
        for (var i = 0; i < 60 && Matrix4x4.Invert(turn, out var inverse); i++) turn = (turn + Matrix4x4.Transpose(inverse)) * 0.5f;
        return System.Numerics.Quaternion.CreateFromRotationMatrix(turn);
    }

    /// <summary>
    /// What an object's turns and mirrored axes and those of its parents come to: one turn, and -1 if all three axes are mirrored as well.
    /// For to mirror two axes is half a turn about the third.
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

    /// <summary>How long parents make each side of what is turned so.</summary>
    private static Vector3 StretchOf(Transform? parent, Quaternion turn)
    {
        return new(LengthOf(turn * Vector3.UnitX), LengthOf(turn * Vector3.UnitY), LengthOf(turn * Vector3.UnitZ));

        float LengthOf(Vector3 side)
        {
            for (var at = parent; at is not null; at = at.Parent) side = at.LocalRotation * (side * Unflattened(at.LocalScale));
            return side.Length();
        }

        // To look in something flat as outside, what is upright there would have to be endless. It keeps its scale instead.
        static Vector3 Unflattened(Vector3 scale) => Vector3.ConditionalSelect(Vector3.Equals(scale, Vector3.Zero), Vector3.One, scale);
    }
}
