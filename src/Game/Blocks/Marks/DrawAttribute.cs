namespace Rollendra.Game.Blocks;

/// <summary>When the level editor shows a drawing.</summary>
public enum DrawMode { None, Everytime, Selected }

/// <summary>Marks a method without parameters that returns what the level editor draws for the component.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class DrawAttribute : Attribute
{
    public DrawMode Mode { get; set; } = DrawMode.Selected;
}
