namespace Rollendra.Game.Data;

/// <summary>A record that outlives the program, whatever it holds.</summary>
public interface IStoredRecord
{
    /// <summary>Why the last save failed; null if it succeeded.</summary>
    Exception? SaveError { get; }

    void Save();
}
