/*
 * Checks that the fonts in the assets folder have a glyph for each character that is asked of
 * them. The icons are found by reflection over the public static fields of GoogleIcons, so a new
 * icon is tested without being listed here.
 */
using System.Reflection;
using Rollendra.Engine.App;
using Rollendra.Game.Core;
using SkiaSharp;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class FontTests
{
    private static SKFont Open(string file) => new(SKTypeface.FromFile(Path.Combine(Application.AssetsFolder, "fonts", file)));

    [Fact]
    public void The_icon_font_draws_every_named_icon()
    {
        using var font = Open("MaterialIcons-Regular.ttf");
        var icons = typeof(GoogleIcons).GetFields(BindingFlags.Public | BindingFlags.Static);

        // This number must change whenever an icon is added or removed. It also keeps the next
        // check from passing on an empty list.
        Assert.Equal(932, icons.Length);
        Assert.All(icons, icon => Assert.True(font.ContainsGlyphs((string)icon.GetValue(null)!), icon.Name));
    }

    [Theory]
    [InlineData("Rubik_500Medium.ttf")]
    [InlineData("Rubik_700Bold.ttf")]
    [InlineData("Rubik_800ExtraBold_Italic.ttf")]
    public void The_text_fonts_draw_latin_and_cyrillic(string file)
    {
        using var font = Open(file);
        Assert.True(font.ContainsGlyphs("Ångström 0:42.17 Шары"));
    }
}
