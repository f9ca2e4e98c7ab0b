using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A setting for the whole level. It is applied in <see cref="OnStart"/>, when the balls and cameras exist.</summary>
public abstract class LevelBehavior : Component
{
    /// <summary>The players' cameras. In a replay these include the ones that aren't being watched.</summary>
    protected static IEnumerable<Camera> Views => SceneManager.FindAllByTag(Tags.MainCamera).Select(item => item.GetComponent<Camera>()!);

    protected virtual void OnStart() { }

    protected override void Awake()
    {
        if (GameManager.Instance is not { } game) return;
        game.OnLevelLoadedAutoTrigger += _ =>
        {
            // The balls may be made later than the level, because the players may be asked for their controls first.
            game.GameplayManager!.OnPlayersPlaced += OnStart;
        };
    }
}
