namespace Rollendra.Tools.Sounds.Music;

/// <summary>Some bars of a song, and who plays what in them.</summary>
public sealed record Passage(int Bars, params Part[] Parts)
{
    /// <summary>By how many semitones all notes are transposed.</summary>
    public int Shift { get; init; }

    /// <summary>The same passage with further parts.</summary>
    public Passage And(params Part[] more) => this with { Parts = [.. Parts, .. more] };

    public Passage Moved(int halfTones) => this with { Shift = halfTones };
}
