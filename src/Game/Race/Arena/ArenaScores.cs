using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Shows a score card for each player during a match. Afterwards, shows a podium of the players who scored.</summary>
public sealed class ArenaScores : Component, IView
{
    /// <summary>Size of a card on the podium relative to the card with the next better score.</summary>
    private const float SizeOfNext = 2 / 3f;

    private readonly Dictionary<GameEntity, ArenaScoreCard> playerScores = [];

    /// <summary>The textures into which the preview cameras render.</summary>
    private readonly Dictionary<GameEntity, RenderTexture> previews = [];
    private readonly Dictionary<GameEntity, ArenaPreview> previewCameras = [];
    private RowLayout ArenaScoreContainer = null!;
    private RowLayout WinnerContainer = null!;

    void IView.Build() => this.Fill().Holds(
        ArenaScoreContainer = Cards(Space.Wide, Corner.Bottom, y: 88),
        WinnerContainer = Cards(Space.Large, Corner.Center, y: 0));

    private static RowLayout Cards(float gap, Vector2 corner, float y) =>
        Row(gap).Aligned(Corner.Bottom).At(corner, 0, y, 0, 0).FittingContent();

    public void ScoreChanged(GameEntity player, int score)
    {
        if (!playerScores.ContainsKey(player)) AddScoreCard(player);
        playerScores[player].Score = score;
    }

    public void AddScoreCard(GameEntity player)
    {
        var previewCamera = new SceneObject("Arena Preview").AddComponent<ArenaPreview>();
        previewCameras[player] = previewCamera;
        previews[player] = previewCamera.Link(player);

        var card = ArenaScoreContainer.Add(ArenaScoreCard.ForMatch());
        FillCard(card, player, score: 0);
        card.PreviewSprite = previewCamera.SwitchToSmallSprite();
        playerScores[player] = card;
    }

    /// <summary>Replaces the cards of the match with a podium, on which better scores have larger cards.</summary>
    public void ShowWinners(List<(GameEntity Player, int Score)> winners)
    {
        foreach (var (player, card) in playerScores)
        {
            // The podium needs the full resolution. The old card shows the same texture while it fades out.
            card.PreviewSprite = previewCameras[player].SwitchToFullSprite();
            card.Hide(animate: true);
        }

        var cardSize = 1f;
        var winnersByScore = winners.Where(winner => winner.Score > 0).GroupBy(winner => winner.Score);
        foreach (var playersWithScore in winnersByScore.OrderByDescending(group => group.Key))
        {
            foreach (var (player, score) in playersWithScore) FillCard(AddToPodium(cardSize), player, score);
            cardSize *= SizeOfNext;
        }
    }

    /// <summary>Adds a scaled card. Row layouts ignore scaling, so the card is wrapped in an area of the scaled size.</summary>
    private ArenaScoreCard AddToPodium(float scale)
    {
        var unscaledSize = ArenaScoreCard.PodiumSize;
        var card = ArenaScoreCard.ForPodium().At(Corner.Bottom, 0, 0, unscaledSize.x, unscaledSize.y);
        card.Transform.LocalScale = Vector3.One * scale;
        WinnerContainer.Add(Area(card).Sized(unscaledSize.x * scale, unscaledSize.y * scale));
        return card;
    }

    private void FillCard(ArenaScoreCard card, GameEntity player, int score)
    {
        card.PlayerName = player.Owner.Name;
        card.Score = score;
        card.LinkPreview(previews[player], Extensions.hexToColor(player.Owner.Color));
    }
}
