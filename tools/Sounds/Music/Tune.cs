namespace Rollendra.Tools.Sounds.Music;

/// <summary>The accompaniment of a tune: returns the parts to play over its chords.</summary>
public delegate Part[] Band(string chords);

/// <summary>A melody with a chord for each bar. A song repeats it with other instruments, so that it never sounds the same twice.</summary>
public sealed record Tune(string Chords, string Notes)
{
    public Passage On(Instrument lead, double level, Band band) => Without(band).And(new Part(lead, level, -0.1, Notes));

    /// <summary>Only the accompaniment, so that the ear gets a rest from the melody.</summary>
    public Passage Without(Band band) => new(Chords.Split('|').Length, band(Chords));
}
