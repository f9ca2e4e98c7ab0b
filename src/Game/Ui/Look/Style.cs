using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>All colours, lengths and text styles. A <see cref="UiTheme"/> decides what each of them is used for.</summary>
public static class Style
{
    /// <summary>The canvas size at the largest interface scale, which is 1.</summary>
    public static readonly Vector2 ReferenceResolution = new(1920, 1080);

    /// <summary>The default interface scale on desktops. Players can enlarge everything by a third.</summary>
    public const float StartScale = 0.75f;

    // Menus and races. Ink0 is for panels, Ink1 for bars and toasts, Ink2 for controls, Ink3 for outlines, and Ink4 for disabled elements.
    public static readonly Color Ink0 = Color.Rgb(0x0D1230);
    public static readonly Color Ink1 = Color.Rgb(0x171F47);
    public static readonly Color Ink2 = Color.Rgb(0x252F61);
    public static readonly Color Ink3 = Color.Rgb(0x44528F);
    public static readonly Color Ink4 = Color.Rgb(0x8593C9);
    public static readonly Color Text = Color.White;
    public static readonly Color Text2 = Color.Rgb(0xC3CCEE);

    // White buttons and dialogs.
    public static readonly Color Paper = Color.White;
    public static readonly Color Paper2 = Color.Rgb(0xE8ECF8);
    public static readonly Color PaperLip = Color.Rgb(0xAEB9DA);
    public static readonly Color OnPaper = Color.Rgb(0x141A3A);
    public static readonly Color OnPaper2 = Color.Rgb(0x4A5580);

    // Editors: neutral greys, because a coloured interface would change how the colours of a level look.
    public static readonly Color Editor0 = Color.Rgb(0x16181D);
    public static readonly Color Editor1 = Color.Rgb(0x202329);
    public static readonly Color Editor2 = Color.Rgb(0x2C3038);
    public static readonly Color Editor3 = Color.Rgb(0x474D59);
    public static readonly Color Editor4 = Color.Rgb(0x8A919F);
    public static readonly Color EditorText2 = Color.Rgb(0xBFC5D0);

    public static readonly Color Confirm = Color.Rgb(0x0066FF);
    public static readonly Color AlertRed = Color.Rgb(0xFF5252);
    public static readonly Color Neutral = Color.Rgb(0x333333);
    public static readonly Color Focus = Color.Rgb(0xFFED00);
    public static readonly Color Error = Color.Rgb(0xFF0000);
    public static readonly Color DangerText = Color.Rgb(0xFF8A8A);
    public static readonly Color Refused = Color.Rgb(0x4A121C);

    public static readonly Color[] Players = [Color.Rgb(0xFF3333), Color.Rgb(0x3333FF), Color.Rgb(0xFFFF33), Color.Rgb(0x5CB725)];

    public const float PanelOpacity = 0.86f;
    public const float RacePanelOpacity = 0.93f;

    public const float EditorRadius = 8;
    public const float FieldRadius = 12;
    public const float SliderRadius = 16;
    public const float ButtonRadius = 28;
    public const float SmallButtonRadius = 20;
    public const float PanelRadius = 32;
    public const float DialogRadius = 40;
    public const float Stroke = 4;
    public const float EditorStroke = 2;
    public const float Lip = 8;
    public const float EditorLipHeight = 4;
    public const float StripLip = 10;

    public static Font TextFont => Font.Default;
    public static Font LabelFont => Font.Load("Rubik_700Bold.ttf");
    public static Font DisplayFont { get; } = LoadDisplay();

    public static readonly TextStyle Countdown = new(() => DisplayFont, 400, 22);
    public static readonly TextStyle Ribbon = new(() => DisplayFont, 112);
    public static readonly TextStyle PictureName = new(() => DisplayFont, 104, 8);
    public static readonly TextStyle Heading = new(() => DisplayFont, 96);
    public static readonly TextStyle Clock = new(() => DisplayFont, 88);
    public static readonly TextStyle Place = new(() => DisplayFont, 80, 10);
    public static readonly TextStyle Number = new(() => LabelFont, 56);
    public static readonly TextStyle Title = new(() => LabelFont, 48);
    public static readonly TextStyle Breadcrumb = new(() => LabelFont, 44);
    public static readonly TextStyle LargeButton = new(() => LabelFont, 46);
    public static readonly TextStyle ButtonText = new(() => LabelFont, 36);
    public static readonly TextStyle SmallButton = new(() => LabelFont, 32);
    public static readonly TextStyle Row = new(() => TextFont, 30);
    public static readonly TextStyle DialogBody = new(() => TextFont, 32);
    public static readonly TextStyle Body = new(() => TextFont, 28);
    public static readonly TextStyle Caption = new(() => LabelFont, 26);
    public static readonly TextStyle EditorRow = new(() => TextFont, 24);
    public static readonly TextStyle EditorField = new(() => TextFont, 22);
    public static readonly TextStyle EditorLabel = new(() => LabelFont, 20);

    /// <summary>The minimum contrast ratio of text according to the Web Content Accessibility Guidelines (WCAG).</summary>
    private const float ReadableContrast = 4.5f;

    /// <summary>Returns white if it's readable on the background, and otherwise black.</summary>
    public static Color TextOn(Color background) => ContrastWithWhite(background) >= ReadableContrast ? Color.White : Color.Black;

    /// <summary>Returns a dark shade of a level's or player's colour, for text outlines and the lower edge of heading strips.</summary>
    public static Color DarkShadeOf(Color color) => Shade(color, 0.3f);

    /// <summary>Returns the colour of a button's raised lower edge.</summary>
    public static Color LipOf(Color face)
    {
        if (face == Paper) return PaperLip;
        return Shade(face, 0.68f);
    }

    /// <summary>Returns the colour of a button under the pointer: standard dark ones get lighter, white stays, others get darker.</summary>
    public static Color Highlighted(Color face)
    {
        if (face == Paper) return face;
        if (face == Paper2) return Color.Lerp(Paper2, PaperLip, 0.5f);
        if (face == Editor2) return Editor3;
        return face == Ink2 ? Ink3 : Color.Lerp(face, Color.Black.WithAlpha(face.a), 0.25f);
    }

    private static Color Shade(Color color, float brightness) =>
        new(color.r * brightness, color.g * brightness, color.b * brightness, color.a);

    /// <summary>Returns the contrast ratio between the colour and white as defined by the WCAG, from 1 for white to 21 for black.</summary>
    private static float ContrastWithWhite(Color color) =>
        1.05f / (0.2126f * ToLinear(color.r) + 0.7152f * ToLinear(color.g) + 0.0722f * ToLinear(color.b) + 0.05f);

    private static float ToLinear(float channel) => channel <= 0.04045f ? channel / 12.92f : MathF.Pow((channel + 0.055f) / 1.055f, 2.4f);

    private static Font LoadDisplay()
    {
        var font = Font.Load("Rubik_800ExtraBold_Italic.ttf");
        font.CapitalSpacing = 0.005f;
        return font;
    }
}
