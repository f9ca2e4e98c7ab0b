using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>Starts the script of a block. From then on the script lives by its triggers, until the level ends.</summary>
public sealed class RuntimeGraphBlock : Component
{
    /// <summary>The nodes that it has at its start count. A copy of a block has none, so scripts can't multiply.</summary>
    public List<Node>? Graph { get; set; }
    public string? ScriptName { get; set; }

    protected override void Start()
    {
        if (Graph is null) return;
        var block = GetComponent<BlockContext>();
        var context = new GraphContext
        {
            HostObject = SceneObject,
            AudioStorage = block?.ResourceManager?.SoundStorage,
            ScriptName = ScriptName,
            Logger = block?.Logger,
        };

        try
        {
            new ScriptRuntime(Graph, context).Start();
        }
        catch (Exception error)
        {
            context.Tell($"can't run: {error.Message}");
        }
    }
}
