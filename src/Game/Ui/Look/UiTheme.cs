namespace Rollendra.Game.Ui;

/// <summary>
/// The colours and sizes of one kind of screen. Widgets take theirs from <see cref="Current"/> when they are built, and keep it for the
/// rows that they make later.
/// </summary>
public sealed record UiTheme
{
    /// <summary>The theme of the innermost <see cref="Use"/> that hasn't ended.</summary>
    private static UiTheme? innermost;
    private static (LoadedScene Scene, UiTheme Theme)? chosenForScene;

    /// <summary>Deep blue and large: all that is seen while playing.</summary>
    public static UiTheme Play { get; } = new();

    /// <summary>Neutral grey and small: the editors, where colours must be judged.</summary>
    public static UiTheme Work { get; } = new()
    {
        IsWork = true,
        Ground = Style.Work0,
        Panel = Style.Work1,
        Control = Style.Work2,
        Field = Style.Work0,
        Line = Style.Work3,
        Disabled = Style.Work4,
        Text2 = Style.WorkText2,
        OnChosen = Color.Black,
        PanelRadius = Style.WorkRadius,
        ButtonRadius = Style.WorkRadius,
        FieldRadius = Style.WorkRadius,
        Stroke = Style.WorkStroke,
        Lip = Style.WorkLipHeight,
        Gap = Space.Tiny,
        Padding = Space.Small,
        ButtonHeight = 48,
        FieldHeight = 40,
        RowHeight = 44,
        BodyText = Style.WorkRow,
        FieldText = Style.WorkField,
        CaptionText = Style.WorkLabel,
        ButtonText = Style.WorkLabel,
    };

    /// <summary>Like <see cref="Play"/>, but for the white card of a dialog.</summary>
    public static UiTheme Paper { get; } = new()
    {
        Ground = Style.Paper,
        Panel = Style.Paper2,
        Control = Style.Paper2,
        Field = Style.Paper2,
        Line = Style.PaperLip,
        Text = Style.OnPaper,
        Text2 = Style.OnPaper2,
        Chosen = Style.OnPaper,
        OnChosen = Color.White,
        Caret = Style.OnPaper,
        Refused = Color.Rgb(0xFFE3E3),
        FieldHeight = 84,
        FieldText = Style.DialogBody,
    };

    /// <summary>The theme of the innermost <see cref="Use"/>. If there is none, that of the scene, or else <see cref="Play"/>.</summary>
    public static UiTheme Current
    {
        get
        {
            if (innermost is not null) return innermost;
            if (chosenForScene is { } choice && choice.Scene == SceneManager.Active) return choice.Theme;
            return Play;
        }
    }

    /// <summary>Whether this is the editors' theme.</summary>
    public bool IsWork { get; init; }

    /// <summary>Bars and what lies behind panels.</summary>
    public Color Ground { get; init; } = Style.Ink1;
    public Color Panel { get; init; } = Style.Ink0.WithAlpha(Style.PanelOpacity);

    /// <summary>Rows, tracks and section heads.</summary>
    public Color Control { get; init; } = Style.Ink2;
    public Color Field { get; init; } = Style.Ink2;

    /// <summary>Strokes, and rows under the pointer.</summary>
    public Color Line { get; init; } = Style.Ink3;
    public Color Disabled { get; init; } = Style.Ink4;
    public Color Text { get; init; } = Style.Text;
    public Color Text2 { get; init; } = Style.Text2;
    public Color Chosen { get; init; } = Style.Paper;
    public Color OnChosen { get; init; } = Style.OnPaper;
    public Color Caret { get; init; } = Style.Focus;

    /// <summary>The background of a field whose text is not accepted.</summary>
    public Color Refused { get; init; } = Style.Refused;

    public float PanelRadius { get; init; } = Style.PanelRadius;
    public float ButtonRadius { get; init; } = Style.ButtonRadius;
    public float FieldRadius { get; init; } = Style.FieldRadius;
    public float Stroke { get; init; } = Style.Stroke;
    public float Lip { get; init; } = Style.Lip;

    /// <summary>Between things that belong together, and from a panel's edge to what it holds.</summary>
    public float Gap { get; init; } = Space.Small;
    public float Padding { get; init; } = Space.Wide;
    public float ButtonHeight { get; init; } = 88;
    public float FieldHeight { get; init; } = 56;
    public float RowHeight { get; init; } = 80;

    public TextStyle BodyText { get; init; } = Style.Row;
    public TextStyle FieldText { get; init; } = Style.Row;
    public TextStyle CaptionText { get; init; } = Style.Caption;
    public TextStyle ButtonText { get; init; } = Style.ButtonText;

    /// <summary>From a field's edge to its text.</summary>
    public float FieldMargin => FieldText.Size * 0.55f;

    /// <summary>Everything that is built before the result is disposed gets this theme.</summary>
    public Usage Use()
    {
        var usage = new Usage(innermost);
        innermost = this;
        return usage;
    }

    /// <summary>Everything that is built in the active scene gets this theme, unless <see cref="Use"/> sets another one.</summary>
    public void UseInScene() => chosenForScene = (SceneManager.Active, this);

    public readonly struct Usage(UiTheme? previous) : IDisposable
    {
        public void Dispose() => innermost = previous;
    }
}
