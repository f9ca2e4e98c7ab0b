using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Base class of nodes that need the players' marbles.</summary>
public abstract class EntityBase : NodeBase
{
    protected List<GameEntity> entities = [];

    public override void Init()
    {
        if (GameManager.Instance is not { } level) return;
        level.OnLevelLoadedAutoTrigger += _ => entities = level.GameplayManager!.Players;
    }
}
