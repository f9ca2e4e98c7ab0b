/*
 * Puts the three parts of a material's texture setting, each held in its own binding, behind a
 * single value. A change to a binding goes through Announce, which raises OnValueChanged with all
 * three parts combined, unless the Value setter is busy writing them. The generate button asks for
 * two colours, writes a checkerboard file and then sets the path binding, so a generated image is
 * reported like one that the user picked.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Edits a texture of a material: its image file, filter mode and wrap mode. Can also generate a checkerboard image.</summary>
public sealed class EditLevelMaterialTexture : Component, IView, IUiBinding<LevelMaterialTexture>
{
    private const float PictureSize = 148;

    private readonly PropertyBinding<string?> texturePathProp = new();
    private readonly PropertyBinding<FilterMode> filterModeProp = new();
    private readonly PropertyBinding<TextureWrapMode> textureWrapProp = new();
    private TexturePicker textureField = null!;
    /// <summary>
    /// True only while the Value setter writes the bindings. Otherwise one assignment could raise
    /// up to three events, the first of them with a mix of old and new parts.
    /// </summary>
    private bool ignoreCallback;

    /// <summary>Not raised when code sets the value.</summary>
    public event Action<LevelMaterialTexture>? OnValueChanged;

    /// <summary>Manages the files of the level or block that has the material. Set this before <see cref="Value"/>.</summary>
    public ResourceManager ResourceManager
    {
        get;
        // Needs the texture picker, so IView.Build must have run first.
        set
        {
            field = value;
            textureField.FileScope = value.Path;
        }
    } = null!;

    public LevelMaterialTexture Value
    {
        get => new(texturePathProp.Value, filterModeProp.Value, textureWrapProp.Value);
        set
        {
            if (value == Value) return;
            ignoreCallback = true;
            texturePathProp.Value = value.Path;
            filterModeProp.Value = value.FilterMode;
            textureWrapProp.Value = value.TextureWrapMode;
            ignoreCallback = false;
        }
    }

    void IView.Build()
    {
        this.AsRow(Space.Tiny,
            textureField = View<TexturePicker>().Sized(PictureSize, PictureSize, flexibleWidth: 0),
            Column(
                View<Combobox>().With(box => box.EnumBind(filterModeProp)),
                View<Combobox>().With(box => box.EnumBind(textureWrapProp)),
                FormButton(GoogleIcons.grid_on, "GENERATE").WhenClicked(Generate)).Stretching()).Aligned(Corner.TopLeft);
        texturePathProp.BindProperty(textureField);
        texturePathProp.OnValueChanged += _ => Announce();
        filterModeProp.OnValueChanged += _ => Announce();
        textureWrapProp.OnValueChanged += _ => Announce();
    }

    /// <summary>
    /// Handles a change of any of the three bindings. It reads Value again, so listeners get the
    /// complete setting and not just the changed part.
    /// </summary>
    private void Announce()
    {
        if (!ignoreCallback) OnValueChanged?.Invoke(Value);
    }

    /// <summary>Asks for two colours, and generates and selects a checkerboard image.</summary>
    private async Task Generate()
    {
        var colors = await View<EditGenerateTexture>().Ask("generate texture", new GenerateTextureSettings(Color.Black, Color.White));
        // The answer is null if the dialog gave no colours. This component may also have been
        // destroyed during the wait.
        if (colors is null || !IsAlive) return;
        DialogUiManager.CheckError("Cannot save texture", () => SaveAndSelectCheckerboard(colors.ColorA, colors.ColorB));
    }

    private void SaveAndSelectCheckerboard(Color primary, Color secondary)
    {
        // The name is built from both colours in order, so the same pair gives the same name, and
        // a swapped pair of different colours gives another.
        var file = $"checkered_tile_{primary.colorToHex()}_{secondary.colorToHex()}.png";
        ResourceManager.TextureStorage.Write(file, BuilderUtils.GenerateCheckerTexture(primary, secondary));
        // Set after the file is written, so that listeners are not told of an image that doesn't
        // exist yet.
        texturePathProp.Value = file;
    }
}
