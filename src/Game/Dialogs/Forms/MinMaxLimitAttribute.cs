namespace Rollendra.Game.Dialogs;

/// <summary>The limits of a property of a generated form. Its row carries them; the form's own controls don't enforce them.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class MinMaxLimitAttribute : Attribute
{
    public float Min { get; set; } = float.MinValue;

    public float Max { get; set; } = float.MaxValue;
}
