using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>The panel of a context menu, which can be shown at any position of the window.</summary>
public class ContextDialog : Popup, IView
{
    private ColumnLayout body = null!;
    private Shape bodyImage = null!;
    private Vector3? position;

    /// <summary>Width of the panel. If negative, the panel is as wide as its content.</summary>
    public float Width
    {
        get => body.GetComponent<LayoutElement>()!.PreferredWidth;
        set => body.GetComponent<LayoutElement>()!.PreferredWidth = value;
    }

    /// <summary>The padding, in the order left, right, top, bottom.</summary>
    public Vector4 Offsets
    {
        set => body.Padding = new Padding(Left: (int)value.x, Right: (int)value.y, Top: (int)value.z, Bottom: (int)value.w);
    }

    /// <param name="position">Position of the upper left corner, in pixels. The panel stays there when the window is resized.</param>
    public void Move(Vector3 position)
    {
        this.position = position;
        UpdatePosition(position);
    }

    public void UpdatePosition(Vector3 position)
    {
        Layout.Rebuild(bodyImage.Rect);
        bodyImage.Rect.Pivot = Corner.TopLeft;
        bodyImage.Rect.Position = position;
        bodyImage.Rect.KeepInWindow();
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        Cover(UiLayer.Popup, Color.Clear,
            (bodyImage = Box(theme.Ground, theme.FieldRadius + Space.Tiny).Stroked(theme.Line, theme.Stroke))
            .AsColumn(gap: 0, body = Column().Padded(Space.Tiny).Sized(flexibleWidth: 1))
            .At(Corner.Center, 0, 0, 0, 0).FittingContent(),
            bodyParent: body);
    }

    protected override void Start()
    {
        if (EventSystem.Selected is null) body.GetComponentInChildren<Selectable>()?.Select();
    }

    /// <summary>Updates the position in every frame, because a resized canvas gets its new size first and its new scale later.</summary>
    protected override void AfterUpdate()
    {
        if (position is { } wanted) UpdatePosition(wanted);
    }
}
