using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting;

/// <summary>Starts the script of a block. Afterwards, the triggers of the script run it until the level ends.</summary>
public sealed class RuntimeGraphBlock : Component
{
    /// <summary>The nodes of the script. They aren't copied with the block, so that scripts can't multiply.</summary>
    public List<Node>? Graph { get; set; }
    public string? ScriptName { get; set; }

    /// <summary>Starts the script when the marbles exist, because start triggers may need them.</summary>
    protected override void Start()
    {
        if (GameManager.Instance is not { } level)
        {
            StartScript();
            return;
        }

        // Both events call new handlers immediately if they have already been raised.
        level.OnLevelLoadedAutoTrigger += _ =>
        {
            var race = level.GameplayManager!;
            race.OnPlayersPlaced += StartScript;
        };
    }

    /// <summary>Starts the script. Errors are reported to its author.</summary>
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
            context.LogError($"can't run: {error.Message}");
        }
    }
}
