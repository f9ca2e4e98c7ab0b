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
    private readonly (Quaternion Turn, float Mirror) look = LookOf(of);
    private readonly Vector3 scale = of.LocalScale;
    private readonly Vector3 stretch = StretchOf(of.Parent, of.LocalRotation);

    public void Take(Transform to)
    {
        to.SetPositionAndRotation(position, rotation);

        // Half a turn more looks the same with two more axes mirrored. But a fan blows by its rotation: that stays as near as it can.
        var parent = LookOf(to.Parent);
        var turn = parent.Turn.Inverse * look.Turn;
        var half = NearestHalfTurn(turn.Inverse * to.LocalRotation);
        to.LocalRotation = turn * half;

        Vector3 signs = half * Vector3.One * (parent.Mirror * look.Mirror);
        to.LocalScale = signs * Vector3.Abs(scale) * (stretch / StretchOf(to.Parent, to.LocalRotation));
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
    private static (Quaternion Turn, float Mirror) LookOf(Transform? of)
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

    /// <summary>How long a parent makes each side of what is turned so.</summary>
    private static Vector3 StretchOf(Transform? parent, Quaternion turn)
    {
        var stretch = new Vector3(LengthOf(Vector3.UnitX), LengthOf(Vector3.UnitY), LengthOf(Vector3.UnitZ));

        // To look in something flat as outside, what is upright there would have to be endless.
        return parent is { IsFlat: true } ? Vector3.Max(stretch, Vector3.One) : stretch;

        float LengthOf(Vector3 side) => (parent?.TransformVector(turn * side) ?? turn * side).Length;
    }
}
