/*
 * Creates templates from the registry without a window and checks what levels take for granted
 * about them. One test walks the static and entity templates and inspects their ids, stored
 * fragments and materials, another compares box colliders with fixed bounds, and the last rebuilds
 * a rail with a new slope. A HeadlessHost has to exist and AllTemplates.Register has to run before
 * a template is created. Where colliders or materials matter, OnLoaded is called by hand first.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;
using Rollendra.Game.Templates;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public class TemplateTests
{
    /// <summary>
    /// A solid template needs at least one material with exactly one of these names, unless its id
    /// is in the list below.
    /// </summary>
    private static readonly string[] levelMaterials = ["Floor", "FloorAlt", "Medium", "Light", "Finish", "FinishAlt"];

    /// <summary>Templates without a level's materials: they are always of steel, iron or glass, or have a colour setting.</summary>
    private static readonly string[] withoutLevelMaterials = ["TintedBlock", "Rail", "RailBlock", "Tube", "BowlingBall"];

    [Fact]
    public void Levels_can_place_store_and_colour_every_template()
    {
        using var host = new HeadlessHost();
        AllTemplates.Register();
        var ids = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (var path in TemplateRegistry.In("Static").Concat(TemplateRegistry.In("Entities")))
        {
            var root = TemplateRegistry.Create(path);
            // Templates without a Block on their root are skipped, so the rules below don't bind
            // them.
            if (root.GetComponent<Block>() is not { } block) continue;

            Assert.Matches("^[A-Za-z0-9]+$", block.ID);
            // The set ignores case, so "Rail" and "rail" would clash. Add returns false for a
            // duplicate.
            Assert.True(ids.Add(block.ID!), $"{path}: the id is taken.");
            Assert.NotEqual("root", block.ID!.ToLowerInvariant()); // The id of the level itself.

            // Only the root is stored, beginning with its position.
            Assert.Single(root.GetComponentsInChildren<Block>(includeInactive: true));
            Assert.IsType<TransformFragment>(root.GetComponents<IBlockFragment>()[0]);
            // A fragment on a child object would be lost, as only the root's are stored.
            Assert.All(root.GetComponentsInChildren<IBlockFragment>(includeInactive: true),
                fragment => Assert.Same(root, ((Component)fragment).SceneObject));
            Assert.Equal(System.Numerics.Matrix4x4.Identity, root.Transform.ToWorld);

            foreach (var part in root.GetComponents<IBlockLoaded>()) part.OnLoaded();
            var isSolid = root.GetComponentsInChildren<Collider>().Exists(collider => !collider.IsTrigger);
            // Templates with nothing but trigger colliders need no colour. This must follow
            // OnLoaded, so that colliders added there count.
            if (!isSolid || withoutLevelMaterials.Contains(block.ID)) continue;
            var materials = root.GetComponentsInChildren<Renderer>().SelectMany(renderer => renderer.SharedMaterials)
                .Select(material => material.Name);
            Assert.True(materials.Any(levelMaterials.Contains), $"{path}: no level can colour it.");
        }
    }

    /// <summary>New levels and the built-in ones rely on these bounds.</summary>
    [Theory]
    [InlineData("Block", 0, 1, -1, 0, -1, 0)]
    [InlineData("Start", -0.5f, 0.5f, 0, 1, -0.5f, 0.5f)]
    [InlineData("Checkpoint", -0.5f, 0.5f, 0, 1, -0.5f, 0.5f)]
    [InlineData("Finish", -0.5f, 0.5f, 0, 1, -0.5f, 0.5f)]
    [InlineData("DeathZone", -0.5f, 0.5f, 0, 1, -0.5f, 0.5f)]
    [InlineData("Trigger", -0.5f, 0.5f, 0, 1, -0.5f, 0.5f)]
    public void Templates_have_the_bounds_that_levels_rely_on(
        string id, float left, float right, float bottom, float top, float front, float back)
    {
        using var host = new HeadlessHost();
        AllTemplates.Register();
        var root = TemplateRegistry.Create("Static/" + id);
        foreach (var part in root.GetComponents<IBlockLoaded>()) part.OnLoaded();
        var box = root.GetComponent<BoxCollider>()!;
        // The size extends half to each side of the centre: with centre 0.5 and size 1, x runs
        // from 0 to 1.
        var (min, max) = (box.Center - box.Size / 2, box.Center + box.Size / 2);

        Assert.Equal([left, bottom, front, right, top, back], [min.x, min.y, min.z, max.x, max.y, max.z]);
    }

    [Fact]
    public void A_new_curved_rail_lies_flat_and_rises_with_its_slope()
    {
        using var host = new HeadlessHost();
        AllTemplates.Register();
        var rail = TemplateRegistry.Create("Static/RailBlock").GetComponent<ProceduralRail>()!;
        rail.Build();
        // Kept as a number, because Height reads the mesh anew and the next Build changes the
        // result.
        var flat = Height();
        rail.slope = 2;
        rail.Build();
        Assert.Equal(flat + 2, Height(), 0.1f);

        float Height() => rail.GetComponent<MeshFilter>()!.SharedMesh!.Bounds.Size.y;
    }
}
