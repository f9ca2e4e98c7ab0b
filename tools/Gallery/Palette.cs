/*
 * Holds four fixed colour sets, each made once as materials for surfaces and plain colours for the
 * background and interface. The constructor is private, so callers choose one of the static
 * palettes and share its material instances; changing a material's colour therefore changes it for
 * every later user of that palette.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Tools.Galleries;

/// <summary>The colours of a chapter, as materials under the names that levels use.</summary>
public sealed class Palette
{
    /// <summary>
    /// The arguments follow the constructor's order, and since all are plain uints, the compiler
    /// won't notice two that are swapped.
    /// </summary>
    public static readonly Palette Blue = new(0xC8DDF0, 0x98C0E2, 0x2F639E, 0xECF4FA, 0xFFC445, 0x274A75, 0xFF7B3A, 0x5198D2, 0x1E4A7A);
    public static readonly Palette Green = new(0xD8E8CE, 0xA6CE9C, 0x2F7358, 0xF3F8EA, 0xFF8A62, 0x2C5642, 0xFF6B52, 0x6FB796, 0x285A40);
    public static readonly Palette Yellow = new(0xF0E2C2, 0xDFC189, 0x8E5A34, 0xFBF5E6, 0x2F86A6, 0x6E3F1B, 0x1F8FB0, 0xF0B840, 0x7A4514);
    public static readonly Palette Red = new(0xEFE2E0, 0xDAB6B5, 0x86293A, 0xFAF2F0, 0xF8B83C, 0x6C222C, 0x18A79C, 0xD5604F, 0x7A2430);

    private Palette(uint floor, uint floorAlt, uint medium, uint light, uint finish, uint finishAlt, uint accent, uint background, uint ui)
    {
        Floor = Make("Floor", floor);
        FloorAlt = Make("FloorAlt", floorAlt);
        Medium = Make("Medium", medium);
        Light = Make("Light", light);
        Finish = Make("Finish", finish);
        FinishAlt = Make("FinishAlt", finishAlt);
        Accent = Make("Accent", accent);
        Background = Color.Rgb(background);
        Interface = Color.Rgb(ui);
    }

    public Material Floor { get; }
    public Material FloorAlt { get; }
    public Material Medium { get; }
    public Material Light { get; }
    public Material Finish { get; }
    public Material FinishAlt { get; }
    public Material Accent { get; }
    /// <summary>
    /// Steel and White are set by initializers, not by the constructor, so they have the same
    /// colour in each palette.
    /// </summary>
    public Material Steel { get; } = Make("Steel", 0xB9C2CC);
    public Material White { get; } = Make("White", 0xF6F6F4);
    public Color Background { get; }
    public Color Interface { get; }

    private static Material Make(string name, uint color) => new(name: name) { Color = Color.Rgb(color) };
}
