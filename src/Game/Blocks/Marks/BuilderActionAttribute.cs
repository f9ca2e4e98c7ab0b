namespace Rollendra.Game.Blocks;

/// <summary>Offers a method without parameters as a button in the inspector.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class BuilderActionAttribute : Attribute;
