using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting;

/// <summary>Starts the script of a block. After that the script runs whenever one of its triggers fires, until the level ends.</summary>
public sealed class RuntimeGraphBlock : Component
{
    /// <summary>The script's nodes, which are only read at its start. Copies of a block have none, so scripts can't multiply.</summary>
    public List<Node>? Graph { get; set; }
    public string? ScriptName { get; set; }

    /// <summary>
    /// Waits until the marbles are placed, because start triggers may need them. Music that is still loading or a question to the players
    /// can delay that.
    /// </summary>
    protected override void Start()
    {
        if (GameManager.Instance is not { } level)
        {
            StartScript();
            return;
        }

        level.OnLevelLoadedAutoTrigger += _ => level.GameplayManager!.OnPlaced += StartScript;
    }

    /// <summary>Starts the script. If it can't run, its author is told why.</summary>
    private void StartScript()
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
            context.TellAuthor($"can't run: {error.Message}");
        }
    }
}
