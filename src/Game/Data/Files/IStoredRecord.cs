namespace Rollendra.Game.Data;

/// <summary>A record of any type that can be saved to disk.</summary>
public interface IStoredRecord
{
    /// <summary>Why the last save failed; null if it succeeded.</summary>
    Exception? SaveError { get; }

    void Save();
}
