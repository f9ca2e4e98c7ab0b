/*
 * Shows a texture or, without one, a placeholder icon. It owns the texture that it is given: the
 * setter and OnDestroy destroy it, so nothing else may still need it.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>The picture of the inspected block, or a sign that there is none.</summary>
public sealed class PreviewImage : Component, IView
{
    private const float Side = 112;

    private Image image = null!;
    private Label missing = null!;

    /// <summary>Setting it destroys the previous picture.</summary>
    public Texture? Image
    {
        get => image.Texture;
        set
        {
            DestroyNow(image.Texture);
            image.Texture = value;
            // Keeps just one of the two visible: the picture for a texture, the icon for null.
            image.SceneObject.Active = value is not null;
            missing.SceneObject.Active = value is null;
        }
    }

    public Vector2 Size => new(Side, Side);

    /// <summary>
    /// The picture starts hidden, which matches an Image that is still null.
    /// </summary>
    void IView.Build() => this.WithBackground(UiTheme.Current.Line, UiTheme.Current.FieldRadius).Sized(Side, Side, flexibleWidth: 0).Holds(
        image = Picture().Fill().Hidden(),
        missing = Icon(GoogleIcons.image, Side / 2, UiTheme.Current.Disabled).Fill());

    protected override void OnDestroy() => DestroyNow(image.Texture);
}
