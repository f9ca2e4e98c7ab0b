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

    /// <summary>Reports to the author what went wrong.</summary>
    internal void Tell(string news)
    {
        if (Logger is null) EngineLog.Error($"{this} {news}");
        else Logger.LogError($"{this} {news}");
    }

    public override string ToString() => $"Script [{ScriptName}] on [{HostObject.Name}]";
}
