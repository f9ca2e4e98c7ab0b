namespace Rollendra.Game.Core;

/// <summary>Adds rich text tags to texts for labels.</summary>
public static class RichTextExtensions
{
    public static string Size(this string? text, float sizePercent) => $"<size={sizePercent}%>{text}</size>";

    public static string Color(this string? text, Color color) => $"<color={color.colorToHex().Replace("0x", "#")}>{text}</color>";
}
