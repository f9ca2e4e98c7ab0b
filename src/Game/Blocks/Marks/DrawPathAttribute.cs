namespace Rollendra.Game.Blocks;

/// <summary>The level editor shows the property as a line: a curve as it runs, a number as a circle of that radius.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class DrawPathAttribute : Attribute
{
    /// <summary>In hexadecimal, such as "0xff0000".</summary>
    public string Color { get; set; } = "";
}
