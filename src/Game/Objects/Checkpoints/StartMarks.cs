using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A ring where a marble begins, in its player's colour; white where several may begin.</summary>
public sealed class StartMarks : VolumeMarks
{
    /// <summary>White first, then the colour of each player.</summary>
    private static readonly Material[] colours =
    [
        TemplateMaterials.Mark,
        .. Player.Defaults.Select(player => new Material(Material.Unlit, "Mark") { Color = Extensions.hexToColor(player.Color) }),
    ];

    [Stored] private MeshRenderer ring = null!;

    protected override void MakeParts() => ring = AddLight("Ring", TemplateMaterials.Mark);

    public override void OnLoaded()
    {
        base.OnLoaded();
        GetComponent<StartCheckpoint>()!.OnPlayersChanged += Fit;
    }

    protected override void Fit(Vector3 size)
    {
        Show(ring, MarkMeshes.Ring(inner: 0.48f, outer: 0.58f), new Vector3(0, Lift, 0));

        // If the level gives the ring another material, that one stays.
        if (!colours.Contains(ring.SharedMaterial)) return;
        var players = GetComponent<StartCheckpoint>()!.StartingPlayers.ToArray();
        var playerColour = players.Length == 1 ? colours.ElementAtOrDefault(players[0]) : null;
        var white = colours[0];
        ring.SharedMaterial = playerColour ?? white;
    }
}
