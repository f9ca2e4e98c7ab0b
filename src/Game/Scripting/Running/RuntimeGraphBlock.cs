using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting;

/// <summary>Starts the script of a block. From then on the script lives by its triggers, until the level ends.</summary>
public sealed class RuntimeGraphBlock : Component
{
    /// <summary>The nodes that it has at its start count. A copy of a block has none, so scripts can't multiply.</summary>
    public List<Node>? Graph { get; set; }
    public string? ScriptName { get; set; }

    /// <summary>Music that loads and questions to the players hold the marbles back, and start triggers must find them.</summary>
    protected override void Start()
    {
        if (GameManager.Instance is { } level) level.OnLevelLoadedAutoTrigger += _ => level.GameplayManager!.OnPlaced += Run;
        else Run();
    }

    private void Run()
    {
        if (Graph is null || !IsAlive) return;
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
