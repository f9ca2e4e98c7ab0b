namespace Rollendra.Game.Race;

/// <summary>A line of the results; without a time it reads "N/A".</summary>
public readonly record struct ResultLine(string Text, Color? Color, float? Time);
