namespace Rollendra.Game.Blocks;

/// <summary>Adds a button for a method without parameters to the inspector.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class BuilderActionAttribute : Attribute;
