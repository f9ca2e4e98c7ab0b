namespace Rollendra.Game.Data;

/// <summary>Reads only the version of a record and ignores its other values.</summary>
internal sealed class TempVersion : IVersion
{
    public Version? Version { get; set; }
}
