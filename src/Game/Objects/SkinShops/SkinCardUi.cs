using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Objects;

/// <summary>A card in the skin shop with a live preview and the skin's name. Locked skins are grey, and show a hint when pressed.</summary>
public sealed class SkinCardUi : Button, IView
{
    private const float BarHeight = 48;

    private Shape face = null!;
    private Image preview = null!;
    private Label label = null!;
    private Label lockImage = null!;

    /// <summary>Raised when an unlocked card is chosen.</summary>
    public event Action? OnActive;

    /// <summary>Raised when a locked card shows its hint. Handlers can still change the dialog, because it isn't awake yet.</summary>
    public event Action<Dialog>? OnHint;

    public static Vector2 Size { get; } = new(240, 188);

    public static Vector2 PictureSize => Size with { y = Size.y - BarHeight };

    public string Hint { get; set; } = "";
    public bool Unlocked { get; set => Change(ref field, value); }

    /// <summary>Whether the player wears this skin.</summary>
    public bool Active { get; set => Change(ref field, value); }
    public Color UnlockedColor { get; set => Change(ref field, value); } = Color.White;
    public Color ActiveColor { get; set => Change(ref field, value); } = new(1, 235 / 255f, 4 / 255f, 1);

    void IView.Build()
    {
        this.WithSound().WhenClicked(Press).Holds(
            face = Box(UnlockedColor, Style.SmallButtonRadius).Fill(),
            preview = Picture().AcrossTop(top: 0, PictureSize.y),
            label = Text("", Style.Caption).WithoutMarkup().Shrinking().AcrossBottom(0, BarHeight, margin: Ui.Space.Small),
            lockImage = Icon(GoogleIcons.lock_icon, 30, Style.Text2).At(Corner.BottomRight, Ui.Space.Tiny, 0, 36, BarHeight));
        face.Lip = Style.Lip;
        preview.Radius = Style.SmallButtonRadius;
        preview.RoundCorners = Corners.Top;
        FocusRing.Attach(this, Style.SmallButtonRadius, Style.Lip);
    }

    public void ShowSkin(Texture texture, string name)
    {
        preview.Texture = texture;
        label.Text = name.ToUpperInvariant();
    }

    public void UpdateGraphics()
    {
        var defaultColor = Unlocked ? UnlockedColor : Style.Ink2;
        UpdateGraphicsColor(Active ? ActiveColor : defaultColor);
        label.Color = Unlocked ? Style.OnPaper : Style.Text2;
        preview.Greyscale = Unlocked ? 0 : 1;
        lockImage.SceneObject.Active = !Unlocked;
    }

    public void UpdateGraphicsColor(Color color)
    {
        face.Color = color;
        face.LipColor = Style.LipOf(color);
    }

    private void Change<T>(ref T stored, T value)
    {
        stored = value;
        UpdateGraphics();
    }

    private void Press()
    {
        if (Unlocked) OnActive?.Invoke();
        else if (Hint != "") ShowHint();
    }

    private void ShowHint()
    {
        // The dialog wakes at the end of this method, after the event handlers have changed it.
        using var hold = Waking.DeferAwake();
        var dialog = DialogUiManager.Instance.Ok(GoogleIcons.lightbulb_outline, "HINT", Hint.ToUpperInvariant());
        OnHint?.Invoke(dialog);
    }
}
