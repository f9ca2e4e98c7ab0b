/*
 * Checks where FloorTiles puts the seams of tiled blocks. MakeBlock turns a range in x and z into
 * a block with the tiled look, and Fit then sets the seams of all blocks given to it together,
 * because neighbours influence each other. Seams consist of a start and a tile size for each axis.
 */
using System.Numerics;
using Rollendra.Engine.Graphics;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

/// <summary>Floors are divided into tiles of about 2 by 2 units.</summary>
public sealed class FloorTilesTests
{
    private const int XAxis = 0, ZAxis = 2;

    /// <summary>
    /// MakeBlock names its material "Tiles", so the style must be registered under this name first.
    /// </summary>
    public FloorTilesTests() => SurfaceStyle.Named["Tiles"] = new SurfaceStyle(Gloss: 0, Tiled: true);

    [Theory]
    [InlineData(6, 2)]
    [InlineData(7, 1.75)]
    [InlineData(2.5, 2.5)]
    public void A_whole_number_of_tiles_fits_on_a_block(float size, float tileSize)
    {
        // The number of tiles is rounded: 7 / 2 = 3.5 gives 4 tiles of 1.75, and 2.5 / 2 = 1.25
        // gives one of 2.5.
        var block = MakeBlock(10.25f, 10.25f + size, 0, size);

        FloorTiles.Fit([block]);

        Assert.Equal(new FloorTiles.Seams(10.25f, tileSize), block.Seams[XAxis]);
        Assert.Equal(new FloorTiles.Seams(0, tileSize), block.Seams[ZAxis]);
    }

    [Fact]
    public void Seams_run_through_from_a_lane_into_a_wider_floor()
    {
        var lane = MakeBlock(-3, 3, 0, 20);
        var wideFloor = MakeBlock(-4, 6, 20, 26);
        var floorBeside = MakeBlock(6, 10, 20, 26);

        // The lane comes last in the list, yet its seams at -3, -1, 1 and 3 must continue in the
        // wide floor, which begins at -4.
        FloorTiles.Fit([wideFloor, floorBeside, lane]);

        Assert.Equal(lane.Seams[XAxis], wideFloor.Seams[XAxis]);
        Assert.True(lane.Seams[XAxis]!.Value.Contains(-3) && lane.Seams[XAxis]!.Value.Contains(3));
        Assert.Equal(wideFloor.Seams[ZAxis], floorBeside.Seams[ZAxis]);
        Assert.Equal(new FloorTiles.Seams(6, 2), floorBeside.Seams[XAxis]);
    }

    [Fact]
    public void Seams_of_a_floor_do_not_cut_the_squares_beside_it()
    {
        var floor = MakeBlock(0, 20, 0, 20);
        var square = MakeBlock(3, 5, 20, 22);

        FloorTiles.Fit([floor, square]);

        // The floor has a seam at x = 4, which would halve the square.
        Assert.Equal(new FloorTiles.Seams(3, 2), square.Seams[XAxis]);
    }

    private static AlignedBox MakeBlock(float fromX, float toX, float fromZ, float toZ)
    {
        var pose = Matrix4x4.CreateScale(toX - fromX, 1, toZ - fromZ)
            * Matrix4x4.CreateTranslation((fromX + toX) / 2, 0, (fromZ + toZ) / 2);
        var block = AlignedBox.Read(BoxMesh.Read(MeshShapes.Cube)!, pose)!;
        var look = new MaterialLook(new Material(name: "Tiles"), index: 0);
        look.Refresh();
        block.SetLooks([look, look]);
        return block;
    }
}
