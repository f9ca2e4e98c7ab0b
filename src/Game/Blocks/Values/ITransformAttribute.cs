namespace Rollendra.Game.Blocks;

/// <summary>Turns the values of one type into the texts that levels store, and back.</summary>
public interface ITransformAttribute
{
    /// <summary>Returns null if there is nothing to store.</summary>
    string? Serialize(object? value, TransformContext? context);

    /// <summary>Throws if the text can't be read.</summary>
    object? Deserialize(string value, TransformContext? context);

    /// <summary>Whether a stored text is kept when the level is saved, even if the block itself would write another text or none.</summary>
    bool IsWorthKeeping(string text, TransformContext context) => true;
}
