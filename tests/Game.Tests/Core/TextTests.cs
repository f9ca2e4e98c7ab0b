/*
 * Pins down how texts are read as numbers and booleans, reworded and turned into labels, and how
 * colours are shifted. Rows of input and expected result go through extension methods and
 * TypedNumber. In the tests that read values, an expected null means that the text is refused. The
 * same rows also check the variants with a fallback, which return it just for those refused texts.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class TextTests
{
    /// <summary>
    /// Brackets and a trailing minus both make a number negative. "5.0" passes because its fraction
    /// is zero, while "2.5" is refused instead of rounded. 4294967296 is 2^32, which doesn't fit an
    /// int and gives null instead of wrapping round to 0.
    /// </summary>
    [Theory]
    [InlineData("12", 12)]
    [InlineData(" 7 ", 7)]
    [InlineData("(5)", -5)]
    [InlineData("5-", -5)]
    [InlineData("1,000", 1000)]
    [InlineData("1e3", 1000)]
    [InlineData("5.0", 5)]
    [InlineData("2.5", null)]
    [InlineData("4294967296", null)]
    [InlineData("abc", null)]
    [InlineData(null, null)]
    public void Whole_numbers_are_read(string? text, int? number)
    {
        Assert.Equal(number, text.ToNullableInt());
        // The fallback 3 is no row's expected number, so it can't be mistaken for a number that
        // was read.
        Assert.Equal(number ?? 3, text.ToInt(3));
    }

    /// <summary>
    /// The comma is skipped even with a single digit behind it, so "1,5" is 15 here but 1.5 for
    /// TypedNumber.
    /// </summary>
    [Theory]
    [InlineData("1.5", 1.5f)]
    [InlineData("1,5", 15f)]
    [InlineData("-2e-1", -0.2f)]
    [InlineData("x", null)]
    public void Decimal_numbers_are_read(string text, float? number)
    {
        Assert.Equal(number, text.ToNullableFloat());
        Assert.Equal(number ?? 2, text.ToFloat(2));
    }

    /// <summary>
    /// A comma separates thousands only where the groups allow it: "1,000" is 1000, but "1234,567"
    /// has too many digits in front and "0,500" starts with zero, so both are decimal. Mixed forms
    /// such as "1.234,5" are refused.
    /// </summary>
    [Theory]
    [InlineData("1,5", 1.5f)]
    [InlineData("1,000", 1000f)]
    [InlineData("-12,345.5", -12345.5f)]
    [InlineData("1,234,567", 1234567f)]
    [InlineData("1234,567", 1234.567f)]
    [InlineData("0,500", 0.5f)]
    [InlineData(",25", 0.25f)]
    [InlineData("2,5e3", 2500f)]
    [InlineData("1,000,5", null)]
    [InlineData("1.234,5", null)]
    [InlineData("1e99", null)]
    [InlineData("", null)]
    public void Typed_numbers_may_contain_commas(string text, float? number)
    {
        Assert.Equal(number, TypedNumber.Read(text));
        // For null, the remainder is null and the comparison false, so refused texts expect null
        // here too. 1.5 leaves 0.5 and expects null, while 1000 leaves 0 and expects 1000.
        Assert.Equal(number % 1 == 0 ? (int?)number : null, TypedNumber.ReadWhole(text));
    }

    [Theory]
    [InlineData(" TRUE ", true)]
    [InlineData("1", null)]
    public void Booleans_are_read(string text, bool? value) => Assert.Equal(value, text.ToNullableBool());

    [Theory]
    [InlineData("maxSpeed", "Max Speed")]
    [InlineData("MyXMLFile", "My XML File")]
    [InlineData("maxSpeed2D", "Max Speed2D")]
    [InlineData("", "")]
    [InlineData(null, null)]
    public void Names_are_split_into_words(string? name, string? label) => Assert.Equal(label, name.SplitPascalCase());

    [Theory]
    [InlineData("hello_world", "helloWorld")]
    [InlineData("Hello_world_x_", "HelloWorldX_")]
    [InlineData("a__b", "a_b")]
    public void Snake_case_becomes_camel_case(string text, string result) => Assert.Equal(result, text.ToTitleCase());

    [Fact]
    public void Texts_can_be_capitalised_shortened_and_compared()
    {
        Assert.Equal("Big MARBLE Race", "big MARBLE rAce".ToProperCase()); // Words in capitals stay.
        Assert.Equal("a$1b$1", "a \t\nb ".ReplaceAllWhiteSpace("$1")); // "$1" has no special meaning.
        Assert.Equal("...ef", "abcdef".TruncateLast(2));
        Assert.Equal("abcdef", "abcdef".TruncateLast(6));
        Assert.Equal("Ball", "BallSkin".RemoveFromEnd("Skin"));
        Assert.Equal("Ball", "Ball".RemoveFromEnd("Skin"));
        Assert.True("Ä".InvariantIgnore("ä")); // in any letter case
    }

    [Theory]
    [InlineData(typeof(int), "Int")]
    [InlineData(typeof(List<int>), "List")]
    [InlineData(typeof(ScopeLogger), "Scope Logger")]
    public void Types_have_labels(Type type, string label) => Assert.Equal(label, type.GetSimpleAliasName());

    [Fact]
    public void Error_messages_include_the_causes() =>
        Assert.Equal("outer | inner", new Exception("outer", new Exception("inner")).GetAllMessages().JoinString(" | "));

    /// <summary>
    /// Without saturation the three channels meet at the brightness: 0.299 * 0.8 + 0.587 * 0.4 +
    /// 0.114 * 0.2 = 0.4968, whatever the hue. The last row expects a blue above 1, so results
    /// aren't clamped.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 1, 0.8f, 0.4f, 0.2f)]
    [InlineData(0, 1, 0.5f, 0.4f, 0.2f, 0.1f)]
    [InlineData(123, 0, 1, 0.4968f, 0.4968f, 0.4968f)]
    [InlineData(90, 1, 1, 0.6638f, 0.3068f, 1.0362f)]
    public void Colours_can_be_shifted(float hue, float saturation, float value, float r, float g, float b)
    {
        var turned = new Color(0.8f, 0.4f, 0.2f, 0.5f).TransformHSV(hue, saturation, value);
        Assert.Equal(r, turned.r, 0.002f);
        Assert.Equal(g, turned.g, 0.002f);
        Assert.Equal(b, turned.b, 0.002f);
        // The colour went in with alpha 0.5, so the shift doesn't keep alpha.
        Assert.Equal(1, turned.a);
    }
}
