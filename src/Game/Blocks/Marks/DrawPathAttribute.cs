namespace Rollendra.Game.Blocks;

/// <summary>The level editor shows the property as a line: a curve as it runs, a number as a circle of that radius.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class DrawPathAttribute : Attribute
{
    /// <summary>In the colour text form.</summary>
    public string Color { get; set; } = "";
}
