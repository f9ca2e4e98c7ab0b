namespace Rollendra.Game.Dialogs;

/// <summary>The limits of a property in a generated form. They are stored in the row, but its controls don't enforce them.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class MinMaxLimitAttribute : Attribute
{
    public float Min { get; set; } = float.MinValue;

    public float Max { get; set; } = float.MaxValue;
}
