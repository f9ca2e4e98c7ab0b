using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A card over the dimmed screen: icon, title, message, a body, and buttons on its lower edge.</summary>
public sealed class Dialog : Overlay, IView
{
    private const float Inset = 56;
    private const float StandardWidth = 840 - 2 * Inset;
    private const float MinWidth = 548;
    private const float PaddingAboveButtons = 68;
    private const float ButtonRadius = 52;

    /// <summary>The width of the white frame around each button.</summary>
    private const float ButtonFrame = 12;
    private const float CardLip = 10;

    /// <summary>How much height stays free above and below the card together, because its buttons stick out.</summary>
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

    /// <summary>The width of the body. If negative, the content decides it.</summary>
    public float Width
    {
        get => body.PreferredWidth;
        set
        {
            body.PreferredWidth = value;
            body.MinWidth = value < 0 ? MinWidth : -1;
        }
    }

    /// <summary>The padding of the card: left, right, top and bottom.</summary>
    public Vector4 Offsets
    {
        set => column.Padding = new Padding(Left: (int)value.x, Right: (int)value.y, Top: (int)value.z, Bottom: (int)value.w);
    }

    /// <summary>Whether "yes" destroys the user's own work. The focus is then on "no" at first, so that Enter does no harm.</summary>
    public bool IsDangerous { get; set; }

    /// <summary>The buttons, from left to right.</summary>
    public IReadOnlyList<OldButton> Actions => actions;

    /// <summary>Adds a button. It doesn't close the dialog; the callback has to.</summary>
    /// <param name="accent">The colour of the button's face.</param>
    /// <param name="primar">The colour of its icon and text.</param>
    public OldButton AddAction(string? icon, string? text, Color accent, Color primar, Action callback)
    {
        using var hold = Waking.HoldBack();
        using var usage = UiTheme.Play.Use();
        var button = PushButton(icon, text, new ButtonLook(accent, primar), Style.SmallButton, Shape.Pill).WhenClicked(callback);
        if (string.IsNullOrEmpty(text)) button.AsCircle(ButtonRadius);
        var framePadding = new Padding(ButtonFrame, ButtonFrame, ButtonFrame, ButtonFrame + Style.Lip);
        var frame = actionRow.Add(Row(button).Padded(framePadding).WithBackground(Color.White, Shape.Pill));
        frame.SceneObject.AddComponent<PopupReveal>();
        actions.Add(button);
        ApplyLook(button);
        column.Padding = column.Padding with { Bottom = PaddingAboveButtons };
        return button;
    }

    public OldButton AddAction(string? icon, string? text, ButtonLook look, Action callback) =>
        AddAction(icon, text, look.Background, look.Foreground, callback);

    /// <summary>Makes the dialog smaller, with white text on translucent black, like all dialogs of the editors.</summary>
    public void UseEditorLook()
    {
        editorLook = true;
        TextColor = Color.White;
        BodyColor = editorBody;
        bodyImage.Radius = Style.SmallButtonRadius;
        bodyImage.Lip = 0;
        titleIcon.Size = 64;
        titleLabel.Styled(Style.ButtonText);
        message.Styled(Style.Caption);

        // A padding that was set with Offsets stays.
        if (column.Padding.Left == Inset) column.Padding = new Padding(Space.Large, Space.Wide, Space.Large, column.Padding.Bottom);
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

    /// <summary>Lets the buttons pop up, and gives one of them the focus so that the dialog can be answered with the keyboard.</summary>
    protected override void Start()
    {
        // Opaque if there is a dialog beneath, because that one's text would show through.
        if (editorLook && SceneManager.FindAll<Dialog>().Count > 1) BodyColor = BodyColor.WithAlpha(1);
        foreach (var reveal in actionRow.GetComponentsInChildren<PopupReveal>()) reveal.Show(animate: true);
        if (EventSystem.Selected is { } selected && selected.Transform.IsChildOf(Transform)) return;
        var preferred = IsDangerous ? actions.Find(static action => !Confirms(action)) : actions.Find(Confirms);
        var button = preferred ?? actions.FirstOrDefault();
        (button ?? body.GetComponentInChildren<Selectable>())?.Select();
    }

    /// <summary>A card that is too large for the window shrinks, so that its buttons can always be reached.</summary>
    protected override void AfterUpdate()
    {
        var available = CoveredSize - new Vector2(Space.Wide, RoomForButtons);
        var size = column.Rect.Size;
        var scale = Math.Clamp(MathF.Min(available.x / size.x, available.y / size.y), MinScale, 1);
        if (scale != column.Transform.LocalScale.x && float.IsFinite(scale)) column.Transform.LocalScale = Vector3.One * scale;
    }

    /// <summary>Whether a button means "yes". Delete buttons don't count, so that Enter never deletes anything.</summary>
    private static bool Confirms(OldButton button) => button.BackgroundOff == Style.Confirm || button.BackgroundOff == Style.Focus;

    /// <summary>Gives a button the colours, outline and size that fit this dialog's theme.</summary>
    private void ApplyLook(OldButton button)
    {
        const float editorRadius = 12;
        const float narrowestButton = 200;
        button.Transform.Parent!.GetComponent<Shape>()!.Color = editorLook ? Color.Clear : Color.White;

        // A white button on the white card needs an outline.
        button.Face!.Stroked(Style.PaperLip, !editorLook && button.BackgroundOff == Color.White ? Style.Stroke : 0);
        if (string.IsNullOrEmpty(button.Text)) return;
        button.GetComponent<LayoutElement>()!.MinWidth = narrowestButton;
        if (!editorLook) return;
        button.Sized(height: 68).Face!.Radius = editorRadius;
        button.GetComponentInChildren<FocusRing>()!.Radius = editorRadius;

        // If the text is a single icon, it gets the size that icons have beside a text.
        var isGlyph = button.Text is [>= '\uE000' and <= '\uF8FF'];
        button.TextLabel!.Styled(isGlyph ? Style.Breadcrumb : Style.Caption).Shrinking();
    }
}
