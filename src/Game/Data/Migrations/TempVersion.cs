namespace Rollendra.Game.Data;

/// <summary>Nothing of a record but its version.</summary>
internal sealed class TempVersion : IVersion
{
    public Version? Version { get; set; }
}
