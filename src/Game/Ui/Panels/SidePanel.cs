using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A text at the side of an editor, with a button that shows and hides it. Long texts can be scrolled.</summary>
public sealed class SidePanel : Component, IView
{
    public const float Width = Space.Medium + TextWidth + Space.Medium;

    private const float TextWidth = 520;
    private const int PrimaryMouseButton = -1;

    public float maxHeight = 500;

    private Label text = null!;
    private ColumnLayout panel = null!;
    private ColumnLayout viewport = null!;

    /// <summary>Contains the text if it has to be scrolled.</summary>
    private ScrollView holder1 = null!;

    /// <summary>Contains the text if it fits into the panel.</summary>
    private ColumnLayout holder2 = null!;
    private OldButton button = null!;

    public bool IsOpen
    {
        get => panel.SceneObject.Active;
        set => panel.SceneObject.Active = value;
    }

    /// <summary>Shows a text, which can be scrolled if it is too long for the panel.</summary>
    /// <param name="content">May contain formatting tags.</param>
    public void SetContent(string content)
    {
        text.Text = content;
        text.Rect.At(Corner.TopLeft, 0, 0, TextWidth, 0);

        // A long text goes into the scroll view (holder1), a short one into the plain column (holder2).
        var scrolls = text.PreferredHeight >= maxHeight;
        (scrolls ? viewport : holder2).Holds(text);
        holder1.Sized(height: maxHeight).SceneObject.Active = scrolls;
        holder2.SceneObject.Active = !scrolls;
        Layout.Rebuild(panel.Rect);
        holder1.NormalizedPosition = Corner.TopLeft;
    }

    /// <summary>Moves the panel with the text into another element, which it fills. The button stays where it is.</summary>
    public void DockInto(Component area) => area.Add(panel).WithBackground(UiTheme.Current.Panel, radius: 0).Fill();

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var besideBar = new Padding(0, 0, Space.Small, 0);
        this.AsColumn(theme.Gap + theme.Lip,
                button = EditorButton(GoogleIcons.info_outline),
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
