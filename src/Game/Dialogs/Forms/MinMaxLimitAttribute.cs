namespace Rollendra.Game.Dialogs;

/// <summary>The minimum and maximum of a property in a generated form. The controls of the form don't enforce them yet.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class MinMaxLimitAttribute : Attribute
{
    public float Min { get; set; } = float.MinValue;

    public float Max { get; set; } = float.MaxValue;
}
