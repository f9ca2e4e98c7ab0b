using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>A typeface from the fonts that ship with the program. Letters that it lacks come from the icon font.</summary>
public sealed class Font : EngineObject
{
    private const string DefaultFile = "Rubik_500Medium.ttf";
    private const string BoldFile = "Rubik_700Bold.ttf";
    private const string IconFile = "MaterialIcons-Regular.ttf";

    internal const int BoldWeight = 700;

    /// <summary>
    /// Letters are measured only at this size, and the results are scaled. That is exact, because hinting is switched off.
    /// </summary>
    internal const float MeasuredSize = 64;

    private static readonly Dictionary<string, Font> loaded = [];

    private readonly Dictionary<int, Glyph> glyphs = [];
    private readonly SKFont measured;
    private float digitWidth;

    private Font(string name, SKTypeface face)
    {
        Name = name;
        measured = new SKFont(face, MeasuredSize) { Subpixel = true, Edging = SKFontEdging.Antialias, Hinting = SKFontHinting.None };
    }

    public static Font Default => Load(DefaultFile);

    public static Font Icons => Load(IconFile);

    /// <summary>Extra space after each letter in texts that are all capitals, as a fraction of the font size.</summary>
    public float CapitalSpacing { get; set; } = 0.025f;

    /// <param name="fileName">A file in the folder of fonts. A missing one is logged and replaced by the default font.</param>
    public static Font Load(string fileName)
    {
        if (loaded.TryGetValue(fileName, out var font)) return font;

        var path = Path.Combine(Application.AssetsFolder, "fonts", fileName);
        var face = File.Exists(path) ? SKTypeface.FromFile(path) : null;
        if (face != null) return loaded[fileName] = new Font(fileName, face);

        EngineLog.Error($"Font [{fileName}] can't be read; the default font takes its place.");
        return loaded[fileName] = fileName == DefaultFile ? new Font(fileName, SKTypeface.Default) : Default;
    }

    /// <summary>The font and the glyph that show a character, with its measures at font size 1.</summary>
    internal readonly record struct Glyph(Font Font, ushort Id, float Advance, float Scale, float Drop);

    internal SKFont Drawn => measured;

    /// <summary>The width of the widest digit at font size 1.</summary>
    internal float DigitWidth
    {
        get
        {
            if (digitWidth > 0) return digitWidth;
            for (var digit = '0'; digit <= '9'; digit++) digitWidth = MathF.Max(digitWidth, Find(digit).Advance);
            return digitWidth;
        }
    }

    /// <summary>For the default font: its medium or its bold version, whichever is nearer. Other fonts have only one weight.</summary>
    internal Font WithWeight(int? weight) =>
        weight is null || Name is not (DefaultFile or BoldFile) ? this : Load(weight >= BoldWeight - 100 ? BoldFile : DefaultFile);

    internal Glyph Find(int codePoint)
    {
        if (glyphs.TryGetValue(codePoint, out var known)) return known;
        var own = ReferenceEquals(this, Icons) ? null : Own(codePoint);
        return glyphs[codePoint] = own ?? AsIcon(codePoint) ?? new Glyph(this, 0, Advance(0), 1, 0);
    }

    private Glyph? Own(int codePoint)
    {
        var id = measured.GetGlyph(codePoint);
        return id == 0 ? null : new Glyph(this, id, Advance(id), 1, 0);
    }

    /// <summary>Icons are taller than letters, so they are lowered until their middle is level with that of a capital letter.</summary>
    private static Glyph? AsIcon(int codePoint)
    {
        var (icon, scale) = codePoint switch
        {
            0x2190 => (0xE5C4, 0.92f),
            0x2191 => (0xE5D8, 0.92f),
            0x2192 => (0xE5C8, 0.92f),
            0x2193 => (0xE5DB, 0.92f),
            _ => (codePoint, 1f),
        };
        return Icons.Own(icon) is { } glyph
            ? glyph with { Advance = glyph.Advance * scale, Scale = scale, Drop = scale / 2 - TextLayout.CapitalHeight / 2 }
            : null;
    }

    private float Advance(ushort id)
    {
        Span<float> widths = stackalloc float[1];
        measured.GetGlyphWidths([id], widths, []);
        return widths[0] / MeasuredSize;
    }
}
