using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>A socket that a data link writes. Without a link it keeps its initial value.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InputAttribute(AttributeModifier modifier = AttributeModifier.None) : Attribute
{
    public AttributeModifier Modifier { get; } = modifier;
}

/// <summary>A socket that the node writes when it runs.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class OutputAttribute : Attribute;

/// <summary>An output that starts a side path: the nodes linked to it run apart from the main path.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RunAttribute : Attribute;

/// <summary>Receives the script's context and is never linked.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ContextAttribute : Attribute;
