using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A long text at the side of an editor, with a button that hides it. The panel grows up to a limit, and then scrolls.</summary>
public sealed class SidePanel : Component, IView
{
    public const float Width = Space.Medium + TextWidth + Space.Medium;

    private const float TextWidth = 520;
    private const int PrimaryMouseButton = -1;

    public float maxHeight = 500;

    private Label text = null!;
    private ColumnLayout panel = null!;
    private ColumnLayout viewport = null!;

    /// <summary>Holds a long text, which scrolls.</summary>
    private ScrollView holder1 = null!;

    /// <summary>Holds a short text.</summary>
    private ColumnLayout holder2 = null!;
    private OldButton button = null!;

    public bool IsOpen
    {
        get => panel.SceneObject.Active;
        set => panel.SceneObject.Active = value;
    }

    /// <summary>Shows a text, which can be scrolled if it is too long for the panel.</summary>
    /// <param name="content">Tags in it are interpreted.</param>
    public void SetContent(string content)
    {
        text.Text = content;
        text.Rect.At(Corner.TopLeft, 0, 0, TextWidth, 0);
        var scrolls = text.PreferredHeight >= maxHeight;
        (scrolls ? viewport : holder2).Holds(text);
        holder1.Sized(height: maxHeight).SceneObject.Active = scrolls;
        holder2.SceneObject.Active = !scrolls;
        Layout.Rebuild(panel.Rect);
        holder1.NormalizedPosition = Corner.TopLeft;
    }

    /// <summary>Moves the text into an area of the screen, which it fills. Only the button stays here.</summary>
    public void DockInto(Component area) => area.Add(panel).WithBackground(UiTheme.Current.Panel, radius: 0).Fill();

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var besideBar = new Padding(0, 0, Space.Small, 0);
        this.AsColumn(theme.Gap + theme.Lip,
                button = WorkButton(GoogleIcons.info_outline),
                panel = Panel(
                        holder1 = Scroll(viewport = Column().Padded(besideBar)).Hidden(),
                        holder2 = Column(text = Text("", theme.FieldText).Wrapping()).Padded(besideBar))
                    .Padded(new Padding(Space.Medium, Space.Medium, Space.Tiny, Space.Medium))
                    .Sized(width: Width))
            .Aligned(Corner.TopRight);
        button.OnClickEvent += pointer =>
        {
            if (pointer.PointerId == PrimaryMouseButton) IsOpen = !IsOpen;
        };
    }
}
