namespace Rollendra.Game.Data;

/// <summary>A record that contains the version of the program that saved it.</summary>
public interface IVersion
{
    Version? Version { get; }
}
