namespace Rollendra.Tools.Sounds;

/// <summary>How a sound is made. Each variant gets dice of its own.</summary>
/// <param name="Loudness">In decibels; loud things stand out, those heard all the time stay in the background.</param>
public sealed record Recipe(string Name, int Variants, double Loudness, Func<Dice, int, float[]> Make)
{
    /// <summary>Whether the sound is played in a loop, without a beginning or an end.</summary>
    public bool Loop { get; init; }
}
