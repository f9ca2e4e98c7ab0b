namespace Rollendra.Game.Data;

/// <summary>A record that knows which version of the program wrote it.</summary>
public interface IVersion
{
    Version? Version { get; }
}
