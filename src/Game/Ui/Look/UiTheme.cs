namespace Rollendra.Game.Ui;

/// <summary>
/// The colours and sizes of the interface. Widgets get their theme from <see cref="Current"/> when they are created, and also use it for
/// rows that they create later.
/// </summary>
public sealed record UiTheme
{
    /// <summary>The theme of the last <see cref="MakeCurrent"/> that hasn't been disposed yet.</summary>
    private static UiTheme? innermost;
    private static (LoadedScene Scene, UiTheme Theme)? chosenForScene;

    /// <summary>For menus and races: dark blue, with large controls.</summary>
    public static UiTheme Play { get; } = new();

    /// <summary>For the editors: neutral grey, with small controls.</summary>
    public static UiTheme Editor { get; } = new()
    {
        IsEditor = true,
        Ground = Style.Editor0,
        Panel = Style.Editor1,
        Control = Style.Editor2,
        Field = Style.Editor0,
        Line = Style.Editor3,
        Disabled = Style.Editor4,
        MutedText = Style.EditorText2,
        OnChosen = Color.Black,
        PanelRadius = Style.EditorRadius,
        ButtonRadius = Style.EditorRadius,
        FieldRadius = Style.EditorRadius,
        Stroke = Style.EditorStroke,
        Lip = Style.EditorLipHeight,
        Gap = Space.Tiny,
        Padding = Space.Small,
        ButtonHeight = 48,
        FieldHeight = 40,
        RowHeight = 44,
        BodyText = Style.EditorRow,
        FieldText = Style.EditorField,
        CaptionText = Style.EditorLabel,
        ButtonText = Style.EditorLabel,
    };

    /// <summary>For white dialogs in menus and races.</summary>
    public static UiTheme Paper { get; } = new()
    {
        Ground = Style.Paper,
        Panel = Style.Paper2,
        Control = Style.Paper2,
        Field = Style.Paper2,
        Line = Style.PaperLip,
        Text = Style.OnPaper,
        MutedText = Style.OnPaper2,
        Chosen = Style.OnPaper,
        OnChosen = Color.White,
        Caret = Style.OnPaper,
        Refused = Color.Rgb(0xFFE3E3),
        FieldHeight = 84,
        FieldText = Style.DialogBody,
    };

    /// <summary>The theme set by <see cref="MakeCurrent"/>, or else by <see cref="UseInScene"/>. By default, <see cref="Play"/>.</summary>
    public static UiTheme Current
    {
        get
        {
            if (innermost is not null) return innermost;
            if (chosenForScene is { } choice && choice.Scene == SceneManager.Active) return choice.Theme;
            return Play;
        }
    }

    public bool IsEditor { get; init; }

    /// <summary>For bars, and for the background behind panels.</summary>
    public Color Ground { get; init; } = Style.Ink1;
    public Color Panel { get; init; } = Style.Ink0.WithAlpha(Style.PanelOpacity);

    /// <summary>For rows, tracks and section headers.</summary>
    public Color Control { get; init; } = Style.Ink2;
    public Color Field { get; init; } = Style.Ink2;

    /// <summary>For outlines, and for rows under the pointer.</summary>
    public Color Line { get; init; } = Style.Ink3;

    /// <summary>For disabled controls, placeholders and grips, and for outlines that must be clearer than <see cref="Line"/>.</summary>
    public Color Disabled { get; init; } = Style.Ink4;
    public Color Text { get; init; } = Style.Text;
    public Color MutedText { get; init; } = Style.Text2;
    public Color Chosen { get; init; } = Style.Paper;
    public Color OnChosen { get; init; } = Style.OnPaper;
    public Color Caret { get; init; } = Style.Focus;

    /// <summary>The background of a field with invalid text.</summary>
    public Color Refused { get; init; } = Style.Refused;

    public float PanelRadius { get; init; } = Style.PanelRadius;
    public float ButtonRadius { get; init; } = Style.ButtonRadius;
    public float FieldRadius { get; init; } = Style.FieldRadius;
    public float Stroke { get; init; } = Style.Stroke;
    public float Lip { get; init; } = Style.Lip;

    /// <summary>The space between elements that belong together.</summary>
    public float Gap { get; init; } = Space.Small;

    /// <summary>The space between a panel's edge and its content.</summary>
    public float Padding { get; init; } = Space.Wide;
    public float ButtonHeight { get; init; } = 88;
    public float FieldHeight { get; init; } = 56;
    public float RowHeight { get; init; } = 80;

    public TextStyle BodyText { get; init; } = Style.Row;
    public TextStyle FieldText { get; init; } = Style.Row;
    public TextStyle CaptionText { get; init; } = Style.Caption;
    public TextStyle ButtonText { get; init; } = Style.ButtonText;

    /// <summary>The space between a field's edge and its text.</summary>
    public float FieldMargin => FieldText.Size * 0.55f;

    /// <summary>Sets <see cref="Current"/> until the result is disposed.</summary>
    public Usage MakeCurrent()
    {
        var usage = new Usage(innermost);
        innermost = this;
        return usage;
    }

    /// <summary>Makes this the default theme of the active scene. <see cref="MakeCurrent"/> takes precedence.</summary>
    public void UseInScene() => chosenForScene = (SceneManager.Active, this);

    public readonly struct Usage(UiTheme? previous) : IDisposable
    {
        public void Dispose() => innermost = previous;
    }
}
