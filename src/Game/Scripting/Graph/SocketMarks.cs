using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>Marks an input. Its value is set by a data link. Without a link, it keeps its initial value.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InputAttribute(AttributeModifier modifier = AttributeModifier.None) : Attribute
{
    public AttributeModifier Modifier { get; } = modifier;
}

/// <summary>Marks an output, which the node sets when it runs.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class OutputAttribute : Attribute;

/// <summary>Marks a run socket. It contains the first node of a branch, such as the body of a loop.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RunAttribute : Attribute;

/// <summary>Marks a field that is set to the script's <see cref="GraphContext"/>. It isn't a socket.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ContextAttribute : Attribute;
