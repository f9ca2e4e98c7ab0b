using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>A start position for players.</summary>
public sealed class StartCheckpoint : Component
{
    public event Action? OnPlayersChanged;

    /// <summary>The numbers of the players who may start here.</summary>
    [BuilderField]
    [field: Stored]
    public IEnumerable<int> StartingPlayers
    {
        get;
        set
        {
            field = value;
            OnPlayersChanged?.Invoke();
        }
    } = new HashSet<int> { 1, 2, 3, 4 };

    /// <summary>Distance of the camera in an arena.</summary>
    [BuilderField][field: Stored] public float ArenaOffset { get; set; } = 20;

    /// <summary>Rotation of the ring of start positions in an arena, in degrees.</summary>
    [BuilderField][field: Stored] public float Rotate { get; set; }
}
