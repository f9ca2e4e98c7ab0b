using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>The block for which a script runs, and what the script gets from the block.</summary>
public sealed class GraphContext
{
    /// <summary>The block that carries the script.</summary>
    public required SceneObject HostObject { get; init; }

    /// <summary>The sounds in the folder that the block comes from.</summary>
    public ResourceStorage<Task<AudioClip?>>? AudioStorage { get; init; }
    public string? ScriptName { get; init; }

    /// <summary>Gets a message when the script fails or is stopped. If null, the message goes into the engine's log.</summary>
    public ILogger? Logger { get; init; }

    internal LevelScripts Level { get; } = LevelScripts.Current;

    /// <summary>Reports an error to the author.</summary>
    /// <param name="whatHappened">Continues a sentence that begins with the script's name, such as "failed at [Add]".</param>
    internal void TellAuthor(string whatHappened)
    {
        if (Logger is null) EngineLog.Error($"{this} {whatHappened}");
        else Logger.LogError($"{this} {whatHappened}");
    }

    public override string ToString() => $"Script [{ScriptName}] on [{HostObject.Name}]";
}
