using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>A font that ships with the program. Characters that it lacks come from the icon font.</summary>
public sealed class Font : EngineObject
{
    private const string DefaultFile = "Rubik_500Medium.ttf";
    private const string BoldFile = "Rubik_700Bold.ttf";
    private const string IconFile = "MaterialIcons-Regular.ttf";

    private const int MediumWeight = 500;
    internal const int BoldWeight = 700;

    /// <summary>The glyph that fonts show for characters that they lack.</summary>
    private const ushort MissingGlyph = 0;

    /// <summary>
    /// Letters are measured only at this size, and the results are scaled. That is exact, because hinting is switched off.
    /// </summary>
    internal const float MeasuredSize = 64;

    private static readonly Dictionary<string, Font> loaded = [];

    private readonly Dictionary<int, Glyph> glyphs = [];

    /// <summary>
    /// Skia's font. Its size is <see cref="MeasuredSize"/>, except while <see cref="TextLayout"/> adds letters to a text.
    /// </summary>
    private readonly SKFont skiaFont;
    private float digitWidth;

    private Font(string name, SKTypeface face)
    {
        Name = name;
        skiaFont = new SKFont(face, MeasuredSize) { Subpixel = true, Edging = SKFontEdging.Antialias, Hinting = SKFontHinting.None };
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
        if (face != null)
        {
            font = new Font(fileName, face);
        }
        else
        {
            EngineLog.Error($"Font [{fileName}] can't be read; the default font takes its place.");
            font = fileName == DefaultFile ? new Font(fileName, SKTypeface.Default) : Default;
        }

        loaded[fileName] = font;
        return font;
    }

    /// <summary>The font and the glyph that show a character, with its measures at font size 1.</summary>
    /// <param name="Advance">Distance to the next letter.</param>
    /// <param name="Scale">Factor for the font size at which the glyph is painted.</param>
    /// <param name="Drop">How far the glyph is painted below the baseline.</param>
    internal readonly record struct Glyph(Font Font, ushort Id, float Advance, float Scale, float Drop);

    internal SKFont SkiaFont => skiaFont;

    /// <summary>The width of the widest digit at font size 1.</summary>
    internal float DigitWidth
    {
        get
        {
            if (digitWidth > 0) return digitWidth;
            for (var digit = '0'; digit <= '9'; digit++) digitWidth = MathF.Max(digitWidth, GlyphFor(digit).Advance);
            return digitWidth;
        }
    }

    /// <summary>For the default font: its medium or its bold version, whichever is nearer. Other fonts have only one weight.</summary>
    internal Font WithWeight(int? weight)
    {
        if (weight is null || Name is not (DefaultFile or BoldFile)) return this;
        var isNearerToBold = weight >= (MediumWeight + BoldWeight) / 2;
        return Load(isNearerToBold ? BoldFile : DefaultFile);
    }

    internal Glyph GlyphFor(int codePoint)
    {
        if (glyphs.TryGetValue(codePoint, out var cached)) return cached;

        // The icon font also uses IconFor() for its own characters, because only that centres them vertically.
        var letter = ReferenceEquals(this, Icons) ? null : OwnGlyphFor(codePoint);
        var glyph = letter ?? IconFor(codePoint) ?? new Glyph(this, MissingGlyph, AdvanceOf(MissingGlyph), Scale: 1, Drop: 0);
        glyphs[codePoint] = glyph;
        return glyph;
    }

    /// <summary>Null if this font lacks the character.</summary>
    private Glyph? OwnGlyphFor(int codePoint)
    {
        var id = skiaFont.GetGlyph(codePoint);
        return id == MissingGlyph ? null : new Glyph(this, id, AdvanceOf(id), Scale: 1, Drop: 0);
    }

    /// <summary>
    /// Returns the glyph of the icon font, or null if it lacks the character. Icons are taller than letters, so they are lowered until they
    /// are centred on the height of capitals.
    /// </summary>
    private static Glyph? IconFor(int codePoint)
    {
        // The icon font has its arrows under other codes. They are shown a bit smaller than other icons.
        const float arrowScale = 0.92f;
        var (icon, scale) = codePoint switch
        {
            '\u2190' => (0xE5C4, arrowScale),
            '\u2191' => (0xE5D8, arrowScale),
            '\u2192' => (0xE5C8, arrowScale),
            '\u2193' => (0xE5DB, arrowScale),
            _ => (codePoint, 1f),
        };
        return Icons.OwnGlyphFor(icon) is { } glyph
            ? glyph with { Advance = glyph.Advance * scale, Scale = scale, Drop = scale / 2 - TextLayout.CapitalHeight / 2 }
            : null;
    }

    private float AdvanceOf(ushort glyphId)
    {
        Span<float> widths = stackalloc float[1];
        skiaFont.GetGlyphWidths([glyphId], widths, []);
        return widths[0] / MeasuredSize;
    }
}
