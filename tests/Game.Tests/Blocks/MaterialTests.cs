/*
 * Level materials are JSON records with a list of typed properties, and these tests follow them
 * from file to engine material and back. Each test has a temporary folder with a level named
 * "Level" in it. Most put files there with Store or through the resource manager, then ask the
 * material provider and compare its materials, the log or the files left on disk. Where a result
 * has to come from disk, a test reads the file itself or makes a second ResourceManager.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

/// <summary>
/// The test framework makes a new instance for each test case, so folder, log and resources are not
/// shared between cases.
/// </summary>
public sealed class MaterialTests : IDisposable
{
    private readonly TemporaryFolder temp = new();
    private readonly ScopeLogger log = new();
    /// <summary>
    /// Made before a test writes its files. Files stored afterwards are still found, provided that
    /// they are there before the test first asks for materials.
    /// </summary>
    private readonly ResourceManager resources;

    public MaterialTests() => resources = new ResourceManager(log, new JsonFileStorage(temp.Path), "Level");

    public void Dispose()
    {
        // The end of a run renews the budget. There is no run here, so the pictures would count for the next test's level.
        LevelBudget.Renew();
        temp.Dispose();
    }

    /// <summary>
    /// Writes the file directly instead of through the provider, so that a test can store records
    /// the provider would have to reject. The properties go into the JSON list as they are, and an
    /// empty text gives an empty list.
    /// </summary>
    private void Store(string name, string properties)
    {
        Directory.CreateDirectory(temp["Level/materials"]);
        File.WriteAllText(temp[$"Level/materials/{name}.json"],
            $$"""{ "Name": "{{name}}", "Shader": "Standard", "Properties": [{{properties}}] }""");
    }

    [Fact]
    public void A_record_keeps_order_types_and_values()
    {
        var record = LevelMaterial.CreateStandard();
        record.Name = "Floor";
        record.GetProperty("_Color")!.Value = Color.Rgb(0xC8DDF0);
        record.GetProperty("_MainTex")!.Value = new LevelMaterialTexture("a.png", FilterMode.Point, TextureWrapMode.Clamp);
        record.GetProperty("_BumpMap")!.Value = new LevelMaterialTexture("b.png", FilterMode.Point, TextureWrapMode.Repeat);
        // Adding a record also writes its file, which is read right below.
        resources.MaterialProvider.Add(record);

        var text = File.ReadAllText(temp["Level/materials/Floor.json"]);
        var copy = resources.Read<LevelMaterial>("materials/Floor")!;

        // A standard material has such numbers and switches by default.
        Assert.Contains("\"Value\": 1.0", text);
        Assert.Contains("\"Value\": false", text);
        // Compares the properties as sequences, so their order counts along with key, type and
        // value. The two textures differ in path and wrap mode, so mixing them up would show.
        Assert.Equal(record.Properties.Select(property => (property.Key, property.Type, property.Value)),
            copy.Properties.Select(property => (property.Key, property.Type, property.Value)));
    }

    [Fact]
    public void Damaged_pictures_or_materials_do_not_affect_others()
    {
        LoggedErrors.Expect("Cannot load resource at path");
        // Only this picture is sound. The other two that Floor names lie outside the level or hold
        // plain text.
        resources.TextureStorage.Write("floor.png", BuilderUtils.GenerateCheckerTexture(new Color(1, 0, 0), invert: false));
        File.WriteAllText(temp["Level/damaged.png"], "no picture");
        // The colour ends in the alpha 80, which is 128 of 255 and so about half transparent. The
        // mode Fade is what leads to the transparent queue checked below. The main texture names
        // no filter, so it shows the default, Point.
        Store("Floor", """
            { "Key": "_Color", "Type": "Color", "Value": "0xFF000080" }, { "Key": "_Glossiness", "Type": "Float", "Value": 1 },
            { "Key": "_Mode", "Type": "Mode", "Value": "Fade" }, { "Key": "_EMISSION", "Type": "Bool", "Value": true },
            { "Key": "_MainTex", "Type": "Texture", "Value": { "Path": "floor.png" } },
            { "Key": "_BumpMap", "Type": "Texture", "Value": { "Path": "../../outside.png" } },
            { "Key": "_OcclusionMap", "Type": "Texture", "Value": { "Path": "damaged.png" } }
            """);
        // One record lacks the type of its property and the next has a word where a number
        // belongs. Both are dropped as a whole, whereas Floor only loses its two bad pictures.
        Store("Untyped", """{ "Key": "_Color", "Value": 1 }""");
        Store("Worded", """{ "Key": "_Glossiness", "Type": "Float", "Value": "much" }""");

        var floor = resources.MaterialProvider.GetMaterial("Floor")!;

        // Two pictures and two materials can't be loaded.
        Assert.Single(resources.MaterialProvider.Materials);
        // One message each for the two pictures and the two materials.
        Assert.Equal(2 + 2, log.Logs.Count);
        Assert.Equal(new Color(1, 0, 0, 128 / 255f), floor.Color);
        Assert.Equal(1, floor.GetFloat("_Glossiness"));

        // The queue for transparent materials.
        Assert.Equal(3000, floor.RenderQueue);
        Assert.True(floor.IsKeywordEnabled("_EMISSION"));
        Assert.Equal("floor", floor.MainTexture!.Name);
        Assert.Equal(FilterMode.Point, floor.MainTexture.FilterMode);

        // Stands for missing pictures.
        Assert.Equal(Color.Magenta, ((Texture2D)floor.GetTexture("_BumpMap")!).GetPixel(1, 1));
        Assert.Equal(Color.Magenta, ((Texture2D)floor.GetTexture("_OcclusionMap")!).GetPixel(1, 1));
    }

    [Fact]
    public void Materials_can_filter_and_wrap_the_same_picture_differently()
    {
        resources.TextureStorage.Write("floor.png", new Texture2D(2, 2));
        Store("A", Laid("Point", "Clamp"));
        Store("B", Laid("Trilinear", "Mirror"));

        // Both materials load the picture through the same cache, which would hand out one texture
        // with one filter if it did not tell the settings apart.
        var level = new ResourceManager(log, new CachedStorage(resources.Storage), "Level");
        var textures = level.MaterialProvider.Materials.ConvertAll(material => (Texture2D)material.MainTexture!);

        Assert.Equal([(FilterMode.Point, TextureWrapMode.Clamp), (FilterMode.Trilinear, TextureWrapMode.Mirror)],
            textures.Select(picture => (picture.FilterMode, picture.WrapMode)));
        // The textures are two objects with their own settings, but they share one pixel array, so
        // the picture is held in memory once.
        Assert.Same(textures[0].Pixels, textures[1].Pixels);

        static string Laid(string filter, string wrap) => $$"""
            { "Key": "_MainTex", "Type": "Texture",
              "Value": { "Path": "floor.png", "FilterMode": "{{filter}}", "TextureWrapMode": "{{wrap}}" } }
            """;
    }

    [Fact]
    public void A_picture_with_a_side_above_8192_pixels_is_refused()
    {
        LoggedErrors.Expect("[Level/long.png] is too large");
        // One pixel above the limit. Writing such a picture works, and reading it gives null and a
        // logged error.
        resources.TextureStorage.Write("long.png", new Texture2D(8193, 1));
        Assert.Null(resources.TextureStorage.Read("long.png"));
    }

    [Theory]
    [InlineData("Oak v1.2")]
    [InlineData("wood.json")]
    public void A_material_is_changed_renamed_and_deleted_whatever_its_file_is_called(string file)
    {
        Store("Oak v1.2", "");
        // The file now has no ending or another name than its material. The provider must
        // therefore remember which file a record came from and cannot work it out from the name.
        File.Move(temp["Level/materials/Oak v1.2.json"], temp["Level/materials/" + file]);
        var materials = resources.MaterialProvider;
        var record = Assert.Single(materials.LevelMaterials);

        // The name stays the same, so the change has to go into the existing file, whatever that
        // is called.
        materials.TakeOver(record, new LevelMaterial { Name = record.Name, Shader = Material.Unlit });
        Assert.Equal([file], Stored());
        Assert.Equal(Material.Unlit, Assert.Single(ReadAnew().Materials).Shader);

        // A new name moves the record to a file named after it, and the old file may not be left
        // behind.
        materials.TakeOver(record, new LevelMaterial { Name = "Elm", Shader = Material.Unlit });
        Assert.Equal(["Elm.json"], Stored());

        // Read again from disk, so that deleting does not depend on what the first provider
        // remembers.
        materials = ReadAnew();
        materials.Delete(materials.LevelMaterials[0]);
        Assert.Empty(Stored());

        IEnumerable<string?> Stored() => Directory.GetFiles(temp["Level/materials"]).Select(Path.GetFileName);
        MaterialProvider ReadAnew() => new ResourceManager(log, resources.Storage, "Level").MaterialProvider;
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("..")]
    [InlineData("../block")]
    public void A_material_can_only_touch_its_own_file(string? name)
    {
        Store("Floor", "");
        // Seen from the folder for materials, the name "../block" leads to this file, which a
        // careless save or delete would overwrite or remove.
        File.WriteAllText(temp["Level/block.json"], "{}");
        var before = temp.Files();
        var record = new LevelMaterial { Name = name };
        // Both calls have to throw before they touch the disk, as the list of files is the same
        // afterwards.
        Assert.Throws<ArgumentException>(() => resources.MaterialProvider.Save(record));
        Assert.Throws<ArgumentException>(() => resources.MaterialProvider.Delete(record));
        Assert.Equal(before, temp.Files());
    }

    [Fact]
    public void A_checker_has_its_colour_at_the_lower_right()
    {
        var texture = BuilderUtils.GenerateCheckerTexture(new Color(1, 0, 0), invert: false);

        // Pixel rows count from the bottom, so (300, 10) is at the lower right. The square
        // diagonally across, at (10, 300), has the same colour, and the one at the lower left is
        // white.
        Assert.Equal(new Color(1, 0, 0), texture.GetPixel(300, 10));
        Assert.Equal(Color.White, texture.GetPixel(10, 10));
        Assert.Equal(new Color(1, 0, 0), texture.GetPixel(10, 300));
    }

    [Fact]
    public void Properties_without_a_value_have_their_usual_one()
    {
        using var plain = new TestLevel().With("materials/Bare.json", """
            { "Name": "Bare", "Shader": "Standard", "Properties": [
                { "Key": "_Mode", "Type": "Mode" }, { "Key": "_EMISSION", "Type": "Bool" }, { "Key": "_MainTex", "Type": "Texture" } ] }
            """);

        var record = Assert.Single(plain.Resources.MaterialProvider.LevelMaterials);

        // Each missing value is filled in according to the type of its property, in the order of
        // the file.
        Assert.Equal([MaterialExtensions.Mode.Opaque, false, LevelMaterialTexture.Default], record.Properties.Select(part => part.Value));
    }
}
