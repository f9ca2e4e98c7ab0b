using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Badge with a player's place in the race, and the distance to the next player ahead.</summary>
public sealed class PolePosition : Component, IView
{
    private const float Opacity = 180 / 256f;
    private const float DistanceY = -25;
    private const int NoGap = -1;

    /// <summary>Horizontal padding of the text. Leaves room for the badge's outline and for that of the letters.</summary>
    private const float BadgeEdge = 20;
    private static readonly string[] places =
        ["<size=150%>1</size>st", "<size=150%>2</size>nd", "<size=150%>3</size>rd", "<size=150%>4</size>th"];

    private Shape background = null!;
    private Label place = null!;
    private CanvasGroup distanceCanvasGroup = null!;
    private Label distance = null!;
    private Label playerName = null!;

    private Player? player;

    /// <summary>Text for the player's current place. The label changes to it with an animation.</summary>
    private string placeTextCandidate = places[0];
    private Tween changePositionTween = null!;
    private HideShowAnimation? revealTween;
    private HideShowAnimation distanceShowTween = null!;
    private bool revealed;

    /// <summary>The displayed distance to the next player ahead, in tenths of a metre, or <see cref="NoGap"/>.</summary>
    private int shownTenths = NoGap;
    private Vector2 position = new(50, 450);

    public Player? Player
    {
        get => player;
        set
        {
            player = value;
            var color = Extensions.hexToColor(value?.Color);
            background.Color = color.WithAlpha(Opacity);
            place.OutlineColor = color.TransformHSV(0, 1, 0.5f);
            playerName.Text = value?.Name ?? "";
        }
    }

    /// <summary>Position of the badge while it is visible.</summary>
    public Vector2 Position
    {
        get => position;
        set
        {
            position = value;
            BuildReveal();
        }
    }

    void IView.Build() => this.At(Corner.BottomLeft, 0, 0, 216, 152).Holds(
        distanceCanvasGroup = Box(UiTheme.Play.Panel, Shape.Pill).At(Corner.BottomLeft, 0, 0, 216, 76).Pivoted(Corner.TopLeft).Holds(
            distance = Text("", Style.Number with { Size = 44 }, align: TextAlign.Center).Fill()).AddCanvasGroup(),
        background = Box(Color.White, Style.ButtonRadius).Stroked(Color.White, 6).Fill().Holds(
            place = Text("", Style.Place, align: TextAlign.Center).Shrinking().Fill(BadgeEdge, 0, BadgeEdge, 0)),
        Box(Color.White, Style.FieldRadius).At(Corner.Top, 0, -27, 96, 54).Holds(
            playerName = Text("", Style.SmallButton, Style.OnPaper, TextAlign.Center).Fill()));

    /// <summary>Creates the animations that show the badge, a new place, and the distance label.</summary>
    protected override void Awake()
    {
        BuildReveal();

        // Shrink the old place, then replace the text and grow it again.
        changePositionTween = place.Transform.DOScale(Vector3.Zero, 0.2f)
            .Eased(Ease.InQuad).Keep().Paused().OwnedBy(this)
            .OnComplete(() =>
            {
                place.Text = placeTextCandidate;
                changePositionTween.PlayBackwards();
            });

        // The distance label starts behind the badge and slides out below it.
        var distanceRect = (RectTransform)distanceCanvasGroup.Transform;
        distanceCanvasGroup.Alpha = 0;
        distanceRect.SetAnchorY(distanceRect.Size.y);

        // This animation is independent of game time, so it also plays during a pause.
        distanceShowTween = new HideShowAnimation(
            Tween.Sequence()
                .Append(distanceRect.DOAnchorPosY(DistanceY, 0.3f))
                .Append(distanceCanvasGroup.DoFade(1, 0.3f))
                .OwnedBy(this),
            independent: true);
    }

    /// <summary>Moves the badge beyond the left edge of the screen, and creates the animation that slides it in.</summary>
    private void BuildReveal()
    {
        var rect = (RectTransform)Transform;
        var shownPosition = position;
        rect.AnchoredPosition = new Vector2(-rect.Size.x, shownPosition.y);
        revealTween?.tween.Kill();
        var slideIn = Tween.To(() => rect.AnchoredPosition, value => rect.AnchoredPosition = value, shownPosition, 0.3f);

        // The animation is independent of game time, so it also plays during a pause.
        revealTween = new HideShowAnimation(slideIn.OnComplete(() => revealed = true).OwnedBy(this), independent: true);
    }

    public void Show() => revealTween!.Show(animate: true);

    public void Hide() => revealTween!.Hide(animate: true);

    /// <summary>Updates the player's place and the distance to the next player ahead.</summary>
    /// <param name="progress">Each player's remaining distance to the finish, in the order of the players. Lower is better.</param>
    public void UpdatePositions(float[] progress)
    {
        var ownIndex = GameManager.Instance!.GameplayManager!.Players.FindIndex(ball => ball.Owner == player);
        if (ownIndex < 0) return;

        var ownDistance = progress[ownIndex];
        var playersAhead = 0;
        var distanceOfNextAhead = 0f;
        for (var i = 0; i < progress.Length; i++)
        {
            // If two players have the same distance, the first one in the list is ahead.
            var isAhead = progress[i] < ownDistance || (progress[i] == ownDistance && i < ownIndex);
            if (!isAhead) continue;
            playersAhead++;
            distanceOfNextAhead = MathF.Max(distanceOfNextAhead, progress[i]);
        }

        var isFirst = playersAhead == 0;
        placeTextCandidate = places[playersAhead];
        var gapInTenths = (int)MathF.Round((ownDistance - distanceOfNextAhead) * 10);
        ShowGap(isFirst ? NoGap : gapInTenths);
        if (!revealed) return;
        if (isFirst) distanceShowTween.Hide(animate: true);
        else distanceShowTween.Show(animate: true);
    }

    private void ShowGap(int tenths)
    {
        // Avoid creating a new string in every frame.
        if (tenths == shownTenths) return;
        shownTenths = tenths;
        distance.Text = tenths == NoGap ? "" : $"+{tenths / 10f:N1} m";
    }

    protected override void Update()
    {
        if (place.Text != placeTextCandidate && !changePositionTween.IsPlaying) changePositionTween.PlayForward();
    }
}
