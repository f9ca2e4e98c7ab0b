namespace Rollendra.Tools.Sounds.Music;

/// <summary>Those who accompany a tune: what they play over its chords.</summary>
public delegate Part[] Band(string chords);

/// <summary>A melody with a chord for each bar. A song comes back to it in other hands, so that it is never heard twice the same.</summary>
public sealed record Tune(string Chords, string Notes)
{
    public Passage On(Instrument lead, double level, Band band) => Without(band).And(new Part(lead, level, -0.1, Notes));

    /// <summary>Only the chords: the ear gets a rest.</summary>
    public Passage Without(Band band) => new(Chords.Split('|').Length, band(Chords));
}
