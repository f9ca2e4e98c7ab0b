namespace Rollendra.Game.Race;

/// <summary>A line in the results of a race. If there is no time, it shows "N/A".</summary>
public readonly record struct ResultLine(string Text, Color? Color, float? Time);
