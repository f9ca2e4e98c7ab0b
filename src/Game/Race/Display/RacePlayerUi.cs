using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Overlay for one player: a badge with the place in the race, and the race time after the finish.</summary>
public sealed class RacePlayerUi : Component, IView
{
    private const float BadgeSpacing = 250;
    private const float BadgeOffset = 200;
    private const float BadgeY = 450;
    private const float TimeWidth = 840;
    private const float TimeY = 166;

    /// <summary>Opacity of a badge while it covers a ball. This happens in a shared view, at the bottom of the screen.</summary>
    private const float OverlapOpacity = 0.2f;

    /// <summary>Maximum change of the badge's opacity per second.</summary>
    private const float OpacitySpeed = 4;

    /// <summary>Scale of the badge and the time in split screen, where each player has only a small viewport.</summary>
    private const float SplitScreenScale = 1.5f;
    private static readonly Vector2 splitScreenBadgePosition = new(-25, -370);

    private PolePosition polePosition = null!;
    private NameRevealAnimation ribbon = null!;

    /// <summary>Shows the player's race time after the finish.</summary>
    private RaceText endRaceAchievement = null!;

    /// <summary>Parent of the badge.</summary>
    private RectTransform badgeArea = null!;

    /// <summary>Controls the opacity of the badge in a shared view. Null in split screen.</summary>
    private CanvasGroup? badgeGroup;
    private GameEntity owner = null!;

    public GameEntity Owner
    {
        get => owner;
        set
        {
            owner = value;
            polePosition.Player = owner.Owner;
            if (Context.Settings?.CameraMode == CameraManager.Mode.Shared) ArrangeForSharedView();
            else ArrangeForSplitScreen();
        }
    }

    public PolePosition Badge => polePosition;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        ribbon = View<NameRevealAnimation>(),

        // The badge's position is relative to this area, which lies below the bottom of the screen.
        badgeArea = Area(polePosition = View<PolePosition>()).At(Corner.BottomLeft, 0, -200, 0, 0),
        endRaceAchievement = View<RaceText>().At(Corner.Bottom, 0, TimeY, TimeWidth, RaceText.Height));

    protected override void Awake()
    {
        // Invoked immediately if the level has already been loaded.
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += level => ribbon.colorize(level.UiColor);
    }

    /// <summary>Places the players' badges side by side, and their race times above each other in the bottom right corner.</summary>
    private void ArrangeForSharedView()
    {
        var player = owner.Owner;
        var playerNumber = (int)player.Slot;
        polePosition.Position = new Vector2(BadgeSpacing * playerNumber - BadgeOffset, BadgeY);

        var lineHeight = ((RectTransform)endRaceAchievement.Transform).Size.y;
        var bottom = TimeY + lineHeight * (playerNumber - 1);
        endRaceAchievement.At(Corner.BottomRight, Space.Large, bottom, TimeWidth, lineHeight);

        // AfterUpdate fades the badge while it covers a ball.
        badgeGroup = badgeArea.AddCanvasGroup();
    }

    private void ArrangeForSplitScreen()
    {
        badgeArea.AnchoredPosition = splitScreenBadgePosition;
        badgeArea.LocalScale = Vector3.One * SplitScreenScale;

        var timeRect = (RectTransform)endRaceAchievement.Transform;
        timeRect.LocalScale = badgeArea.LocalScale;

        // Divided by the scale, so that the time keeps its width on the screen.
        timeRect.SizeDelta = new Vector2(TimeWidth / SplitScreenScale, RaceText.Height);
    }

    protected override void AfterUpdate()
    {
        if (badgeGroup is null) return;
        var targetOpacity = CoversBall() ? OverlapOpacity : 1;
        var largestStep = OpacitySpeed * Clock.Delta;
        badgeGroup.Alpha += Math.Clamp(targetOpacity - badgeGroup.Alpha, -largestStep, largestStep);
    }

    /// <summary>Whether the badge covers a ball.</summary>
    private bool CoversBall()
    {
        // The distance label below the badge and the name tag above it also cover balls. The heights are relative to the badge.
        const float heightBelow = 0.67f, totalHeight = 1.85f;
        var badge = Neighbours.PixelAreaOf(polePosition.Rect());
        var area = new Rect(badge.x, badge.y - badge.height * heightBelow, badge.width, badge.height * totalHeight);
        foreach (var ball in GameManager.Instance!.GameplayManager!.Players)
        {
            if (ball.Camera is not { } camera) continue;
            var viewportPoint = camera.WorldToViewportPoint(ball.Transform.Position);
            var screenPoint = new Vector2(viewportPoint.x * Screen.Width, viewportPoint.y * Screen.Height);
            if (area.Contains(screenPoint)) return true;
        }

        return false;
    }

    /// <summary>Places this overlay over the camera's viewport.</summary>
    public void Attach(Camera camera)
    {
        var canvas = GetComponent<Canvas>()!;
        canvas.Mode = CanvasMode.Viewport;
        canvas.Camera = camera;
    }

    public void ShowMessage(string message, int time) => ribbon.Show(message, time);

    /// <summary>Shows the race time, with a dot in the player's colour to tell the players' times apart in a shared view.</summary>
    public void ShowLevelTime(string name, float time) => endRaceAchievement.Show(name, time, Extensions.hexToColor(owner.Owner.Color));

    /// <summary>Hides the badge and the race time, because the results would overlap them.</summary>
    public void HideForResults()
    {
        Badge.Hide();
        endRaceAchievement.SceneObject.Active = false;
    }

    public void UpdatePosition(float[] progress) => polePosition.UpdatePositions(progress);
}
