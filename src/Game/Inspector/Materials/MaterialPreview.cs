/*
 * Polls a shared MaterialSnap in each AfterUpdate for the picture of the current material and
 * render type. Build creates the controls and follows the shape setting, so it has to run before
 * Material is set, whose setter writes to the label. The setter itself changes only the name; the
 * picture follows in AfterUpdate.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Shows a picture of a material, with its name below. The picture is updated when the material changes.</summary>
public sealed class MaterialPreview : Component, IView
{
    private const float NameHeight = 30;

    private Image image = null!;
    private Label text = null!;
    private MaterialSnap? snap;

    public MaterialPreviewRenderType RenderType { get; private set; }

    public Material? Material
    {
        get;
        set
        {
            field = value;
            text.Text = value is { IsAlive: true } ? value.Name.SplitPascalCase() : "Missing";
        }
    }

    /// <summary>
    /// Changes only this preview, not the setting; the next change of the setting replaces the
    /// choice.
    /// </summary>
    public void CycleRenderTypes() => RenderType = Utils.GetEnumValues<MaterialPreviewRenderType>().Next(RenderType, loop: true);

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var shape = SettingsManager.Instance.BuilderSettingsManager.MaterialPreviewRenderType;
        RenderType = shape.Value;
        shape.Subscribe(this, chosen => RenderType = chosen);
        this.Holds(
            Box(theme.Control, theme.FieldRadius - 2).Fill(bottom: NameHeight).Holds(image = Picture().Fill()),
            text = Text("Missing", theme.CaptionText, Style.OnPaper, TextAlign.Center)
                .WithoutMarkup().Shrinking().AcrossBottom(-2, NameHeight));
        image.Fit = ImageFit.Inside;
        image.Enabled = false;
    }

    protected override void AfterUpdate()
    {
        snap ??= SceneManager.Find<MaterialSnap>();
        var picture = snap?.PictureOf(Material is { IsAlive: true } ? Material : null, RenderType);
        // Null means that no picture has been taken yet, so the previous one stays visible.
        if (picture is not null) image.Texture = picture;
        // MaterialSnap owns the texture and destroys it when its cache is cleared, so a dead one
        // is hidden here.
        image.Enabled = image.Texture is { IsAlive: true };
    }
}
