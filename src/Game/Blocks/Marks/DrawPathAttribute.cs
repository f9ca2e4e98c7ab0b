namespace Rollendra.Game.Blocks;

/// <summary>Draws the property in the level editor: a curve as a line, and a number as a circle with that radius.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class DrawPathAttribute : Attribute
{
    /// <summary>In hexadecimal, such as "0xff0000".</summary>
    public string Color { get; set; } = "";
}
