using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A ring at a start position, in the colour of its player. White if several players may start there.</summary>
public sealed class StartMarks : VolumeMarks
{
    /// <summary>White at index 0, then the colour of each player at the player's number.</summary>
    private static readonly Material[] playerMaterials =
    [
        TemplateMaterials.Mark,
        .. Player.Defaults.Select(player => new Material(Material.Unlit, "Mark") { Color = Extensions.hexToColor(player.Color) }),
    ];

    [Stored] private MeshRenderer ring = null!;

    protected override void MakeParts() => ring = AddPartWithoutShadow("Ring", TemplateMaterials.Mark);

    public override void OnLoaded()
    {
        base.OnLoaded();
        GetComponent<StartCheckpoint>()!.OnPlayersChanged += Fit;
    }

    protected override void Fit(Vector3 size)
    {
        // The ring fits round a marble, whatever the size of the volume.
        Show(ring, MarkMeshes.Ring(inner: 0.48f, outer: 0.58f), new Vector3(0, Lift, 0));

        // If the level gives the ring another material, that one stays.
        if (!playerMaterials.Contains(ring.SharedMaterial)) return;

        // Only a start for a single player has a player's colour.
        var players = GetComponent<StartCheckpoint>()!.StartingPlayers.ToArray();
        var ownMaterial = players.Length == 1 ? playerMaterials.ElementAtOrDefault(players[0]) : null;
        var white = playerMaterials[0];
        ring.SharedMaterial = ownMaterial ?? white;
    }
}
