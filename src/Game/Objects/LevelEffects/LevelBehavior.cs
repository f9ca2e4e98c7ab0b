using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Something that changes a whole level, once its balls and cameras exist.</summary>
public abstract class LevelBehavior : Component
{
    /// <summary>The players' cameras, with those that wait for the viewer of a replay to choose them.</summary>
    protected static IEnumerable<Camera> Views => SceneManager.FindAllByTag(Tags.MainCamera).Select(item => item.GetComponent<Camera>()!);

    protected virtual void OnStart() { }

    protected override void Awake()
    {
        // Balls may come later than the level, when players are asked something first.
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += _ => game.GameplayManager!.OnPlaced += OnStart;
    }
}
