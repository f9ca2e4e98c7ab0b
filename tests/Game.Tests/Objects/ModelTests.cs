/*
 * Checks models that a level loads from files: a ball crosses one, the editor changes its
 * settings, and missing or damaged files are refused. Most tests build the example level, find the
 * block with the GUID "a", change its ModelImport and then look at the mesh colliders and
 * renderers that came from the file. They rely on the example's bridge having three parts and its
 * sign one. A new Path takes effect at once, so no step is needed before the result is checked.
 * Tests in which loading fails through a level announce it with LoggedErrors.Expect before they
 * build that level.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Models;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

/// <summary>Models in levels. The example's two files, a bridge and a sign, come from another program.</summary>
public sealed class ModelTests
{
    /// <summary>
    /// Relative to the "Levels" folder in the test output. It serves as a level's name and, in some
    /// tests, as part of a file path.
    /// </summary>
    private const string Example = "Showcase/Models";

    /// <summary>
    /// Goes through the first mesh collider to the first renderer under it, so it names the
    /// material of one part only. It needs a model that is loaded and has a material.
    /// </summary>
    private static string MaterialOf(ModelImport model) =>
        model.GetComponentInChildren<MeshCollider>()!.GetComponentInChildren<Renderer>()!.SharedMaterial!.Name;

    [Fact]
    public void A_marble_rolls_over_a_bridge_from_a_file()
    {
        using var temp = new TemporaryFolder().WithShowcase();
        using var run = new LevelRun(temp.Path, Example);

        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, 22)]).TopSpeed = 6;
        // The height shows that the ball climbs the bridge. Finishing alone could also mean that
        // it rolled past.
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.y > 1.2f, 10));
        Assert.True(run.Host.StepUntil(() => run.Race.FinishedBalls.Count > 0, 10));
        Assert.Equal(0, run.Ball.Deahts);
    }

    [Fact]
    public void A_model_follows_its_settings_and_uses_the_levels_materials()
    {
        // "Wood=Light" replaces the file's material "Wood" with the level's material "Light".
        using var level = new TestLevel(Example).WithBlocks(
            """ "GUID": "a", "ID": "Model", "Attributes": { "model_0_path": "bridge.glb", "renderer_0_materials": "Wood=Light" } """);
        level.Build(forEditor: true);
        var model = level.Find("a").GetComponent<ModelImport>()!;
        var colliders = model.GetComponentsInChildren<MeshCollider>();

        // The bridge is 10 units long. One object holds the colliders of its three parts.
        Assert.Empty(level.Messages);
        Assert.Equal(3, colliders.Count);
        Assert.Single(colliders.Select(collider => collider.SceneObject).Distinct());
        Assert.Equal("Light", MaterialOf(model));

        // The colliders were fetched before these changes, so the length of 10 * 0.5 = 5 shows
        // that the existing ones are scaled.
        model.Scale = 0.5f;
        model.Collider = false;
        Assert.Equal(10 * 0.5f, colliders[0].Bounds.Size.z, 0.001f);
        Assert.DoesNotContain(model.GetComponentsInChildren<Collider>(), collider => collider.Enabled);
        // The parts come from the file, so they must not be stored as children of the block as
        // well.
        Assert.Empty(new LevelSerializer().Serialize(model.SceneObject, ignoreRoot: false)!.Children);

        // The sign has one part and a small picture.
        model.Path = "sign.glb";
        // Also shows that the bridge's three parts are gone, since Single fails on more than one.
        var sign = Assert.Single(model.GetComponentsInChildren<MeshCollider>());
        Assert.Equal(64, sign.GetComponentInChildren<Renderer>()!.SharedMaterial!.MainTexture!.Width);

        // An empty path removes the parts, but the assignment "Wood=Light" has to outlast both the
        // sign and the time without a model.
        model.Path = "";
        Assert.Empty(model.GetComponentsInChildren<MeshCollider>());
        model.Path = "bridge.glb";
        Assert.Equal("Light", MaterialOf(model));
    }

    [Fact]
    public void A_model_gets_its_materials_once_its_file_exists()
    {
        LoggedErrors.Expect("Cannot load");
        using var level = new TestLevel(Example).WithBlocks(
            """ "GUID": "a", "ID": "Model", "Attributes": { "model_0_path": "new.glb", "renderer_0_materials": "Wood=Light" } """);
        level.Build(forEditor: true);
        // Copied only after the build, so that the first attempt to load "new.glb" fails.
        File.Copy(Path.Combine(level.Resources.Path, "bridge.glb"), Path.Combine(level.Resources.Path, "new.glb"));

        var model = level.Find("a").GetComponent<ModelImport>()!;
        // The path is the same as before. Setting it must still load the file, and "Wood=Light"
        // must have survived the failed attempt.
        model.Path = "new.glb";
        Assert.Equal("Light", MaterialOf(model));
    }

    /// <summary>Meanwhile, one of the two materials is deleted and created again, and the other gets another shader.</summary>
    [Fact]
    public void A_model_that_is_shown_again_has_the_current_materials()
    {
        using var editor = new EditorRun(Path.Combine(AppContext.BaseDirectory, "Levels", Example));
        var materials = editor.Builder.ResourceManager.MaterialProvider;
        // FindAll keeps the order of the level's materials, so either of the two can come first.
        // The test works with both orders.
        var picked = materials.LevelMaterials.FindAll(record => record.Name is "Light" or "Medium");
        var model = editor.Place("Model").GetComponent<ModelImport>()!;
        model.Path = "bridge.glb";

        var parts = model.GetComponent<RendererFragment>()!.Materials;

        // Only the first two parts get other materials.
        parts.Value = [.. parts.Value.Zip(picked, (part, record) => new MaterialMap(part.Key, materials.MaterialsMap[record]))];

        // While the sign is shown, no bridge part is there to receive the changes to the
        // materials. They have to be looked up when the bridge returns.
        model.Path = "sign.glb";
        materials.Delete(picked[0]);
        materials.Add(picked[0]);
        picked[1].Shader = Material.Unlit;
        materials.Apply(picked[1]);
        model.Path = "bridge.glb";
        // Looks the materials up in the map again, so that a reference from before the changes
        // doesn't pass if the map now holds another object.
        Assert.Equal(picked.ConvertAll(record => materials.MaterialsMap[record]), parts.Value.Take(2).Select(part => part.Material));
    }

    [Theory]
    [InlineData("missing.glb")]
    [InlineData("noise.glb")]
    [InlineData("../outside.glb")]
    public void A_damaged_or_missing_model_or_one_outside_the_level_is_reported(string path)
    {
        LoggedErrors.Expect("Cannot load");
        using var level = new TestLevel(Example).With("noise.glb", "glTF and nothing else")
            .WithBlocks($$""" "GUID": "a", "ID": "Model", "Attributes": { "model_0_path": "{{path}}" } """);
        // This file is intact and exists before the build, so only its place outside the level's
        // folder can be the reason for refusing it.
        File.Copy(Path.Combine(level.Resources.Path, "bridge.glb"), Path.Combine(level.Resources.Path, "../outside.glb"));
        level.Build();

        Assert.Contains($"Cannot load model [{path}]", level.Log.Logs[^1].Exception);
        Assert.Empty(level.Find("a").GetComponentsInChildren<MeshCollider>());
    }

    [Fact]
    public void Damaged_model_files_are_read_or_refused_without_using_much_memory()
    {
        const int maxBytes = 20_000_000;
        // Limits far below what a real level might need keep the permitted memory small, so a
        // damaged size that gets past them shows up below.
        var limits = new ModelSize(Parts: 100, Triangles: 1000, Pixels: 100_000);
        var intact = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Levels", Example, "sign.glb"));
        // The fixed seed damages the same bytes in each run, so a failure can be repeated.
        var random = new Random(7);
        for (var i = 0; i < 1500; i++)
        {
            // A wrong digit often leaves the file readable.
            byte[] damaged = [.. intact];
            // Even rounds write a byte from 0 to 255, odd rounds a digit. The upper bound of Next
            // is exclusive, hence '9' + 1. The new byte may equal the old one, which leaves the
            // file intact.
            damaged[random.Next(damaged.Length)] = (byte)(i % 2 == 0 ? random.Next(256) : random.Next('0', '9' + 1));
            // Taken after the copy, so that only the reading counts. The counter includes memory
            // that has already been collected, so short-lived arrays count too.
            var before = GC.GetAllocatedBytesForCurrentThread();
            var error = Record.Exception(() => ModelFiles.Read(damaged, "glb", limits));

            // Other exceptions, such as an index out of range, would mean that the damage got past
            // the reader's own checks.
            Assert.True(error is null or InvalidDataException);
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, maxBytes);
        }
    }
}
