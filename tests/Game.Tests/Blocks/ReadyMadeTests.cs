/*
 * The blocks that come with the game are checked in two ways. First each one is placed on its own
 * in a level that has only basic materials, and nothing may be logged. Then each is met by a
 * marble in the showcase level, where its look has to change within three seconds.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class ReadyMadeTests
{
    /// <summary>The level only has materials that every new level has.</summary>
    [Fact]
    public void All_ten_ready_made_blocks_can_be_placed_and_groups_offer_settings()
    {
        using var level = new TestLevel().WithBlocks();
        foreach (var name in new[] { "Floor", "FloorAlt", "Medium", "Light" })
            level.With($"materials/{name}.json", $$"""{ "Name": "{{name}}" }""");
        var catalogue = level.Catalogue(("internal", new JsonAssetStorage("Blocks")));
        var shipped = catalogue.Definitions.Where(block => block.BlockSourceType == BlockSourceType.Global).ToList();

        // An exact count, so that a block which drops out of the catalogue is noticed and not just
        // skipped by the loop.
        Assert.Equal(10, shipped.Count);
        foreach (var block in shipped)
        {
            // A group is placed by a reference to its ID, as a level would do it, and any other
            // block by its own tree.
            var tree = block.IsGroup ? new TreeNode<SerializedBlock>(new SerializedBlock { ID = block.Id, Group = true }) : block.Block!;
            var placed = new LevelDeserializer(level.Log).Deserialize(
                tree, catalogue, new BlockGuidManager(), level.Resources, removeElementFragments: false);
            if (block.IsGroup) Assert.NotEmpty(placed.GetComponentInChildren<ExposeFragment>()!.GenerateAttributes());
        }

        Assert.Empty(level.Messages);
    }

    [Theory]
    [InlineData("Crate", 1.2f, 2.8f)]
    [InlineData("Turnstile", 0, 2)]
    [InlineData("Lever Platform", 0, 9)]
    [InlineData("Sliding Gate", 0, 2)]
    [InlineData("Fading Bridge", 0, 17)]
    [InlineData("Tilting Plate", 1, 28)]
    [InlineData("Hidden Step", 0, 31)]
    [InlineData("Switching Floor", 0, 2)]
    [InlineData("Waving Carpet", 0, 2)]
    [InlineData("Lift", 0, 2)]
    public void Each_ready_made_block_reacts_to_a_marble(string name, float x, float z)
    {
        using var temp = new TemporaryFolder().WithShowcase();
        using var run = new LevelRun(temp.Path, "Showcase/Ready Made");
        Assert.Empty(GameManager.Instance!.Logs);
        var block = run.Find(name);
        // Looks is evaluated anew each time it is enumerated. ToList keeps the state from before
        // the marble arrives; without it, the current state would be compared with itself.
        var before = Looks().ToList();

        // Puts the marble at the spot given for this block and sends it forward at speed 3, so
        // that it need not travel through the level.
        run.Ball.GetComponent<Rigidbody>()!.Position = new Vector3(x, 0.42f, z);
        run.Ball.GetComponent<Rigidbody>()!.Velocity = Vector3.Forward * 3;
        Assert.True(run.Host.StepUntil(() => !Looks().SequenceEqual(before), 3));

        // A vertex that lies on no block's axis of rotation.
        IEnumerable<string> Looks() => block.GetComponentsInChildren<MeshRenderer>().Select(renderer =>
        {
            var vertex = renderer.GetComponent<MeshFilter>()!.SharedMesh!.Vertices[^20];
            // Joins a position and the alpha of the colour, so that moving, turning and fading all
            // count as a change. Snapping to 0.1 leaves out tiny movements.
            return $"{renderer.Transform.TransformPoint(vertex).Snap(0.1f)} {renderer.SharedMaterial!.Color.a}";
        });
    }
}
