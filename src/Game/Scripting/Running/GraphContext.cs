using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>The block that a script runs on, with the resources that the block provides.</summary>
public sealed class GraphContext
{
    /// <summary>The block that has the script.</summary>
    public required SceneObject HostObject { get; init; }

    /// <summary>Loads sounds from the folder of the block's level or group.</summary>
    public ResourceStorage<Task<AudioClip?>>? AudioStorage { get; init; }
    public string? ScriptName { get; init; }

    /// <summary>Receives the errors of the script. If null, they are written to the engine's log.</summary>
    public ILogger? Logger { get; init; }

    internal LevelScripts Level { get; } = LevelScripts.Current;

    /// <summary>Reports an error to the author of the script.</summary>
    /// <param name="message">Continues a sentence that begins with the script's name, such as "failed at [Add]".</param>
    internal void LogError(string message)
    {
        if (Logger is null) EngineLog.Error($"{this} {message}");
        else Logger.LogError($"{this} {message}");
    }

    public override string ToString() => $"Script [{ScriptName}] on [{HostObject.Name}]";
}
