/*
 * Drives the list of materials and the form for a single material, and checks the files in the
 * level's "materials" folder and what the blocks show. The constructor opens the list, Choose
 * picks an action from a material's menu, and NewFiles names the files that a test has added to
 * the default ones. Adding, duplicating and deleting write to the disk at once, while edits in the
 * form wait for "SAVE".
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class MaterialFormTests : EditorFormTest
{
    /// <summary>
    /// xUnit creates a new instance for each test, so each one starts with the list open.
    /// </summary>
    public MaterialFormTests() => Press("Materials");

    /// <summary>
    /// Taken from the renderer of a placed block and not from the material's record, so it shows
    /// what the author sees.
    /// </summary>
    private Material Floor =>
        Editor.Find("Block").GetComponentInChildren<MeshRenderer>()!.SharedMaterials.First(used => used.Name == "Floor");

    private string Folder => Path.Combine(Builder.Level!.Path!, "materials");

    /// <summary>
    /// Sorted, because the order in which a directory lists its files isn't guaranteed.
    /// </summary>
    private List<string?> NewFiles =>
        [.. Directory.GetFiles(Folder).Except(DefaultFiles).Select(Path.GetFileName).Order(StringComparer.Ordinal)];

    /// <summary>
    /// A new default material has to be added here too, or it would turn up in NewFiles.
    /// </summary>
    private IEnumerable<string> DefaultFiles => new[] { "Medium", "Light", "Floor", "FloorAlt", "Finish", "FinishAlt" }
        .Select(name => Path.Combine(Folder, name + ".json"));

    [Fact]
    public void Adding_duplicating_and_deleting_are_saved_at_once()
    {
        Press("Add Material");
        Press("Add Material");
        // The two added materials are "New Material" and "New Material (1)". The copy becomes "New
        // Material (2)", and deleting the first leaves the other two.
        Choose("New Material (1)", "DUPLICATE");
        Choose("New Material", "DELETE");
        User.Find("ARE YOU SURE YOU WANT TO DELETE THIS MATERIAL?");
        Confirm();
        Assert.Equal(["New Material (1).json", "New Material (2).json"], NewFiles);
    }

    [Fact]
    public void A_new_material_is_not_named_like_a_deleted_one_that_a_block_still_uses()
    {
        // If another material got the name, the block would show that.
        Press("Add Material");
        var materials = Builder.ResourceManager.MaterialProvider;
        // The block now refers to "New Material" by name, and goes on doing so after the deletion.
        // That is why the next material is called "New Material (1)".
        Editor.Find("Block").GetComponent<RendererBase>()!.Materials.Value =
            [new MaterialMap("Floor", materials.GetMaterial("New Material")!)];
        Choose("New Material", "DELETE");
        Confirm();
        Press("Add Material");
        Assert.Equal(["New Material (1).json"], NewFiles);

        // The same goes for a material that is added inside a group.
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        Editor.Place("Block");
        Editor.Select("Container");
        Builder.CreateBlock();
        Assert.False(Builder.IsRoot);
        Press("Add Material");
        Assert.Equal(["New Material (1).json", "New Material (2).json"], NewFiles);
        Choose("New Material (2)", "DELETE");
        Confirm();

        // But the author may choose the name.
        Choose("New Material (1)", "EDIT");
        Fill("NAME", "New Material");
        User.Click("SAVE");
        Assert.Equal(["New Material.json"], NewFiles);
    }

    /// <summary>
    /// The dot in "v1.2" must not be taken for the start of a file extension. "floor " is trimmed
    /// and then collides with "Floor" regardless of case, and "../level" would leave the folder, so
    /// both keep the old name.
    /// </summary>
    [Theory]
    [InlineData("Oak v1.2", "Oak v1.2")]
    [InlineData("floor ", "New Material")]
    [InlineData("../level", "New Material")]
    public void Renaming_a_material_takes_only_free_names_and_leaves_no_old_file(string typed, string name)
    {
        Press("Add Material");
        Choose("New Material", "EDIT");
        Fill("NAME", typed);
        User.Click("SAVE");
        Assert.Equal([name + ".json"], NewFiles);
        ReloadFromDisk();
        Assert.NotNull(Builder.ResourceManager.MaterialProvider.GetMaterial(name));
    }

    [Fact]
    public void A_failed_renaming_keeps_the_old_file_and_the_form()
    {
        Press("Add Material");
        Choose("New Material", "EDIT");
        Fill("NAME", "Oak");
        // A folder called "Oak.json" makes writing the new file fail. The old file may only go
        // once the new one exists, or the material would be lost.
        SaveWithBlockedFile(Path.Combine(Folder, "Oak.json"));
        Assert.Equal(["New Material.json"], NewFiles);
        User.Click("SAVE");
        Assert.Equal(["Oak.json"], NewFiles);
    }

    [Theory]
    [InlineData("SAVE")]
    [InlineData("CANCEL")]
    public void Blocks_show_an_edited_material_only_once_it_is_saved(string answer)
    {
        Choose("Floor", "EDIT");
        Assert.True(User.FindBeside<InputBox>("NAME").ReadOnly); // Blocks refer to "Floor" by name.
        Fill("GLOSSINESS", "0.25");
        ClearTexture();
        User.Click(answer);

        // After "SAVE", the glossiness is 0.25 and the texture is gone. After "CANCEL", the block
        // still has the original 0.5 and its texture.
        var expected = answer == "SAVE" ? (0.25f, true) : (0.5f, false);
        Assert.Equal(expected, (Floor.GetFloat("_Glossiness"), Floor.MainTexture is null));
    }

    [Fact]
    public void A_texture_whose_file_is_missing_can_be_cleared()
    {
        var floor = Builder.ResourceManager.MaterialProvider.LevelMaterials.Single(record => record.Name == "Floor");
        // No file "gone.png" exists, so the form opens with a texture that it can't load. Clearing
        // must still replace the stored path with the default.
        floor.GetProperty("_MainTex")!.Value = LevelMaterialTexture.Default with { Path = "gone.png" };
        Choose("Floor", "EDIT");
        ClearTexture();
        User.Click("SAVE");
        Assert.Equal(LevelMaterialTexture.Default, floor.GetProperty("_MainTex")!.Value);
    }

    [Fact]
    public void Saving_a_material_redraws_the_palette_once()
    {
        var timesRedrawn = 0;
        Builder.PrefabProvider.OnPrefabsChanged += () => timesRedrawn++;
        Choose("Floor", "EDIT");
        User.Click("SAVE");
        // None would leave the palette with outdated pictures, and more than one would be wasted
        // work.
        Assert.Equal(1, timesRedrawn);
    }

    [Fact]
    public void Changing_the_shader_resets_a_material_which_can_get_a_checker_texture()
    {
        Choose("Floor", "EDIT");
        User.Click(User.FindBeside<Combobox>("SHADER"));
        User.Click("UNLIT");
        Assert.Equal(2, Find<EditMaterial>().Value.Properties.Count); // colour and texture
        Assert.False(User.Sees("GLOSSINESS"));

        User.Click("REPEAT");
        User.Click("CLAMP");
        User.Click("GENERATE");
        Press("Flip Colors");
        // The texture's dialog lies above the material's form, so the first click saves the
        // texture and only the second one the material.
        User.Click("SAVE"); // the texture
        User.Click("SAVE"); // the material
        const string whiteAndBlack = "checkered_tile_0xFFFFFFFF_0x000000FF";
        Assert.Equal((Material.Unlit, TextureWrapMode.Clamp), (Floor.Shader, Floor.MainTexture!.WrapMode));
        Assert.True(File.Exists(Path.Combine(Builder.Level!.Path!, whiteAndBlack + ".png")));
        ReloadFromDisk();
        // After the reload, the texture comes from the generated file, which shows that the
        // material stored a reference to it.
        Assert.Equal(whiteAndBlack, Floor.MainTexture!.Name);
    }

    private void ClearTexture() => User.Click(User.FindBeside<TexturePicker>("MAIN TEX").GetComponentInChildren<OldButton>()!);

    private void Choose(string material, string action)
    {
        Press(material);
        User.Click(action);
    }
}
