using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>A card for each player during a match; after it the podium of those who scored.</summary>
public sealed class ArenaScores : Component, IView
{
    /// <summary>The size of a card on the podium, as a fraction of the card with the next better score.</summary>
    private const float NextSize = 2 / 3f;

    private readonly Dictionary<GameEntity, ArenaScoreCard> playerScores = [];
    private readonly Dictionary<GameEntity, RenderTexture> previews = [];
    private readonly Dictionary<GameEntity, ArenaPreview> cameras = [];
    private RowLayout ArenaScoreContainer = null!;
    private RowLayout WinnerContainer = null!;

    void IView.Build() => this.Fill().Holds(
        ArenaScoreContainer = Cards(Space.Wide, Corner.Bottom, y: 88),
        WinnerContainer = Cards(Space.Large, Corner.Center, y: 0));

    private static RowLayout Cards(float gap, Vector2 place, float y) => Row(gap).Aligned(Corner.Bottom).At(place, 0, y, 0, 0).Hugging();

    public void ScoreChanged(GameEntity player, int score)
    {
        if (!playerScores.ContainsKey(player)) AddScoreCard(player);
        playerScores[player].Score = score;
    }

    public void AddScoreCard(GameEntity player)
    {
        cameras[player] = new SceneObject("Arena Preview").AddComponent<ArenaPreview>();
        previews[player] = cameras[player].Link(player);
        playerScores[player] = Linked(ArenaScoreContainer.Add(ArenaScoreCard.ForMatch()), player, 0);
        playerScores[player].Drawn = cameras[player].DrawSmall();
    }

    public void ShowWinners(List<(GameEntity Player, int Score)> winners)
    {
        foreach (var (player, card) in playerScores)
        {
            card.Drawn = cameras[player].DrawLarge();
            card.Hide(animate: true);
        }

        var size = 1f;
        var places = winners.Where(winner => winner.Score > 0).GroupBy(winner => winner.Score);
        foreach (var equals in places.OrderByDescending(place => place.Key))
        {
            foreach (var (player, score) in equals) Linked(AddToPodium(size), player, score);
            size *= NextSize;
        }
    }

    /// <summary>Rows ignore the scale of their elements, so the card lies in an area that has the card's scaled size.</summary>
    private ArenaScoreCard AddToPodium(float size)
    {
        var whole = ArenaScoreCard.PodiumSize;
        var card = ArenaScoreCard.ForPodium().At(Corner.Bottom, 0, 0, whole.x, whole.y);
        card.Transform.LocalScale = Vector3.One * size;
        WinnerContainer.Add(Area(card).Sized(whole.x * size, whole.y * size));
        return card;
    }

    private ArenaScoreCard Linked(ArenaScoreCard card, GameEntity player, int score)
    {
        card.PlayerName = player.Owner.Name;
        card.Score = score;
        card.LinkPreview(previews[player], Extensions.hexToColor(player.Owner.Color));
        return card;
    }
}
