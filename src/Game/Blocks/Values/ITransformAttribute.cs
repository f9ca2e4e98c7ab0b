namespace Rollendra.Game.Blocks;

/// <summary>Turns the values of one type into the texts that levels store, and back.</summary>
public interface ITransformAttribute
{
    /// <summary>Returns null if there is nothing to store.</summary>
    string? Serialize(object? value, TransformContext? context);

    /// <summary>Fails when the text can't be read.</summary>
    object? Deserialize(string value, TransformContext? context);

    /// <summary>Whether a stored text stays in the level although the block would write another, or none, in its place.</summary>
    bool IsWorthKeeping(string text, TransformContext context) => true;
}
