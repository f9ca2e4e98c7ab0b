using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A card above the dimmed screen, with an icon, a title, a message, a body, and buttons at its lower edge.</summary>
public sealed class Dialog : Overlay, IView
{
    private const float Inset = 56;
    private const float StandardWidth = 840 - 2 * Inset;
    private const float MinWidth = 548;
    private const float PaddingAboveButtons = 68;
    private const float ButtonRadius = 52;

    /// <summary>Width of the white frame around each button.</summary>
    private const float ButtonFrame = 12;
    private const float CardLip = 10;

    /// <summary>Total height that stays free above and below the card, because half of each button is outside the card.</summary>
    private const float RoomForButtons = 4 * (ButtonRadius + ButtonFrame) - Space.Huge;
    private const float MinScale = 0.25f;
    private static readonly Color editorBody = new(0, 0, 0, 0.78125f);

    private readonly List<OldButton> actions = [];
    private Label titleIcon = null!;
    private Label titleLabel = null!;
    private Label message = null!;
    private LayoutElement body = null!;
    private Shape bodyImage = null!;
    private ColumnLayout column = null!;
    private RowLayout actionRow = null!;
    private bool editorLook;

    public string? TitleIcon
    {
        get => titleIcon.Text;
        set => titleIcon.ShowText(value);
    }

    public string? TitleLabel
    {
        get => titleLabel.Text;
        set => titleLabel.ShowText(value);
    }

    public string? Message
    {
        get => message.Text;
        set => message.ShowText(value);
    }

    public Color TextColor
    {
        set
        {
            LabelColor = value;
            MessageColor = value;
        }
    }

    public Color LabelColor
    {
        set
        {
            titleIcon.Color = value;
            titleLabel.Color = value;
        }
    }

    public Color MessageColor
    {
        set => message.Color = value;
    }

    /// <summary>Width of the body. If negative, the body is as wide as its content.</summary>
    public float Width
    {
        get => body.PreferredWidth;
        set
        {
            body.PreferredWidth = value;
            body.MinWidth = value < 0 ? MinWidth : -1;
        }
    }

    /// <summary>The padding of the card, in the order left, right, top, bottom.</summary>
    public Vector4 Offsets
    {
        set => column.Padding = new Padding(Left: (int)value.x, Right: (int)value.y, Top: (int)value.z, Bottom: (int)value.w);
    }

    /// <summary>Whether "yes" destroys the user's work. If true, "no" has the focus when the dialog opens.</summary>
    public bool IsDangerous { get; set; }

    /// <summary>The buttons, from left to right.</summary>
    public IReadOnlyList<OldButton> Actions => actions;

    /// <summary>Adds a button. The callback has to close the dialog.</summary>
    /// <param name="accent">Colour of the button's background.</param>
    /// <param name="primar">Colour of the button's icon and text.</param>
    public OldButton AddAction(string? icon, string? text, Color accent, Color primar, Action callback)
    {
        // Delays Awake() of the new components until the button is complete.
        using var hold = Waking.DeferAwake();

        // Create the same button in all scenes. ApplyLook then adapts it to the style of the dialog.
        using var usage = UiTheme.Play.MakeCurrent();
        var look = new ButtonLook(Background: accent, Foreground: primar);
        var button = PushButton(icon, text, look, Style.SmallButton, Shape.Pill).WhenClicked(callback);
        if (string.IsNullOrEmpty(text)) button.AsCircle(ButtonRadius);
        var framePadding = new Padding(ButtonFrame, ButtonFrame, ButtonFrame, ButtonFrame + Style.Lip);
        var frame = actionRow.Add(Row(button).Padded(framePadding).WithBackground(Color.White, Shape.Pill));
        frame.SceneObject.AddComponent<PopupReveal>();
        actions.Add(button);
        ApplyLook(button);

        // The buttons cover the lower edge of the card, so its content needs more distance from the edge.
        column.Padding = column.Padding with { Bottom = PaddingAboveButtons };
        return button;
    }

    public OldButton AddAction(string? icon, string? text, ButtonLook look, Action callback) =>
        AddAction(icon, text, look.Background, look.Foreground, callback);

    /// <summary>Gives the dialog the style of the editors: smaller, with white text on translucent black.</summary>
    public void UseEditorLook()
    {
        const float editorIconSize = 64;
        editorLook = true;
        TextColor = Color.White;
        BodyColor = editorBody;
        bodyImage.Radius = Style.SmallButtonRadius;
        bodyImage.Lip = 0;
        titleIcon.Size = editorIconSize;
        titleLabel.Styled(Style.ButtonText);
        message.Styled(Style.Caption);

        // Keep a padding that the caller has set through Offsets.
        var hasDefaultPadding = column.Padding.Left == Inset;
        if (hasDefaultPadding) column.Padding = new Padding(Space.Large, Space.Wide, Space.Large, column.Padding.Bottom);
        foreach (var button in actions) ApplyLook(button);
    }

    void IView.Build()
    {
        Cover(UiLayer.Dialog, Style.Ink0.WithAlpha(0.72f),
            column = (bodyImage = Box(Style.Paper, Style.DialogRadius)).AsColumn(gap: Space.Small,
                    titleIcon = Icon("", 84, Style.OnPaper).Hidden(),
                    titleLabel = Text("", Style.Title, Style.OnPaper, TextAlign.Center).WithoutMarkup().Wrapping().Hidden(),
                    message = Text("", Style.DialogBody, Style.OnPaper2, TextAlign.Center).WithoutMarkup().Wrapping().Hidden(),
                    body = Column().Named("Body").GetOrAddComponent<LayoutElement>(),
                    actionRow = Row(gap: Space.Tiny).At(Corner.Bottom, 0, -Style.Lip / 2, 0, 0)
                        .Pivoted(Corner.Center).FittingContent().OutsideLayout())
                .Padded(new Padding(Inset, Inset, Inset, Space.Large)).At(Corner.Center, 0, 0, 0, 0).FittingContent(),
            bodyParent: body);
        bodyImage.Lip = CardLip;
        bodyImage.LipColor = Style.PaperLip;
        Width = StandardWidth;
    }

    protected override void Awake() => Popup.DismissAll();

    /// <summary>Animates the buttons, and gives one of them the focus so that the dialog can be answered with the keyboard.</summary>
    protected override void Start()
    {
        // Make the dialog opaque if there is another one beneath it, whose text would be visible through this one.
        if (editorLook && SceneManager.FindAll<Dialog>().Count > 1) BodyColor = BodyColor.WithAlpha(1);
        foreach (var reveal in actionRow.GetComponentsInChildren<PopupReveal>()) reveal.Show(animate: true);
        if (EventSystem.Selected is { } selected && selected.Transform.IsChildOf(Transform)) return;
        var preferred = IsDangerous ? actions.Find(static action => !MeansYes(action)) : actions.Find(MeansYes);
        var button = preferred ?? actions.FirstOrDefault();
        (button ?? body.GetComponentInChildren<Selectable>())?.Select();
    }

    /// <summary>Scales the card down if it doesn't fit into the window, so that its buttons are always visible.</summary>
    protected override void AfterUpdate()
    {
        var available = CoveredSize - new Vector2(Space.Wide, RoomForButtons);
        var size = column.Rect.Size;
        var scale = Math.Clamp(MathF.Min(available.x / size.x, available.y / size.y), MinScale, 1);
        if (scale != column.Transform.LocalScale.x && float.IsFinite(scale)) column.Transform.LocalScale = Vector3.One * scale;
    }

    /// <summary>Whether the colour of a button means "yes". Delete buttons don't count, so that Enter never deletes anything.</summary>
    private static bool MeansYes(OldButton button) => button.BackgroundOff == Style.Confirm || button.BackgroundOff == Style.Focus;

    /// <summary>Adapts a button to the style of the dialog.</summary>
    private void ApplyLook(OldButton button)
    {
        const float minWidth = 200;

        // The frame that AddAction has put around the button.
        var frame = button.Transform.Parent!.GetComponent<Shape>()!;
        frame.Color = editorLook ? Color.Clear : Color.White;

        // A white button on the white card needs an outline.
        var needsOutline = !editorLook && button.BackgroundOff == Color.White;
        button.Face!.Stroked(Style.PaperLip, needsOutline ? Style.Stroke : 0);

        var hasText = !string.IsNullOrEmpty(button.Text);
        if (hasText) button.GetComponent<LayoutElement>()!.MinWidth = minWidth;
        if (hasText && editorLook) ApplyEditorLook(button);
    }

    private static void ApplyEditorLook(OldButton button)
    {
        const float height = 68;
        const float radius = 12;
        button.Sized(height: height).Face!.Radius = radius;
        button.GetComponentInChildren<FocusRing>()!.Radius = radius;

        // Text that consists of one character of the icon font is drawn larger, like an icon.
        var isIcon = button.Text is [>= '\uE000' and <= '\uF8FF'];
        button.TextLabel!.Styled(isIcon ? Style.Breadcrumb : Style.Caption).Shrinking();
    }
}
