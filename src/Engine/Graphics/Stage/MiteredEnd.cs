using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// An end of a narrow block that meets another one at an angle, like the rims of a funnel. It is drawn as a mitre joint: both blocks end at
/// the line between the points where their sides meet. For physics, the ends stay square.
/// </summary>
/// <param name="Neighbour">The other block of the joint.</param>
/// <param name="Center">The centre of the square end.</param>
/// <param name="Outwards">The horizontal direction out of the block, along its length.</param>
/// <param name="Across">The horizontal direction along the square end.</param>
/// <param name="Shift">How far the centre of the end moves outwards.</param>
/// <param name="Slope">How much farther outwards a point moves for each unit along <paramref name="Across"/>.</param>
/// <param name="NeighbourTop">The neighbour covers the end up to this height.</param>
internal sealed record MiteredEnd(
    StagePart Neighbour, Vector3 Center, Vector3 Outwards, Vector3 Across, float Shift, float Slope, float NeighbourTop)
{
    /// <summary>Vertices this close to the end move with it. Includes those of a bevel.</summary>
    private const float MovedLength = BoxMesh.BevelWidth + 0.01f;

    /// <summary>Returns where a point of the block is drawn.</summary>
    public Vector3 Apply(Vector3 point)
    {
        var offset = point - Center;
        var isAtEnd = Vector3.Dot(offset, Outwards) > -MovedLength;
        return isAtEnd ? point + Outwards * (Shift + Slope * Vector3.Dot(offset, Across)) : point;
    }

    /// <summary>Whether a point lies beyond the square end, where the neighbour continues the block.</summary>
    public bool IsBeyond(Vector3 point) => Vector3.Dot(point - Center, Outwards) > 0.01f && point.Y < NeighbourTop;
}
