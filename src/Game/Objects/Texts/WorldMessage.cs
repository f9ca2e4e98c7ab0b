using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Objects;

/// <summary>A message over a place in the world. It types itself when it is shown.</summary>
public sealed class WorldMessage : Component, IView, IHideShowAnimation
{
    private const float StartWidth = 125;
    private const float FullWidth = 500;
    private const float MinHeight = 150;
    private const float Margin = 8;
    private const float LettersPerSecond = 10;

    /// <summary>The size of the letters of a long text, compared with the default size.</summary>
    private const float SmallerLetters = 0.75f;

    /// <summary>The height that the clock needs at the top of the screen.</summary>
    private const float ClockRoom = 150;

    private Label messageText = null!;
    private CanvasGroup messageBody = null!;

    /// <summary>The point over which the message hangs.</summary>
    public Transform? PositionInWorld;

    /// <summary>The camera in whose view the message is shown. If null, this is the main camera.</summary>
    public Camera? Camera { get; set; }

    private string text = "";
    private Sequence? transition;
    private HideShowAnimation anima = null!;

    /// <summary>Shown in capitals. A new text hides the message until it is shown again.</summary>
    public string Text
    {
        get => text;
        set
        {
            transition?.Kill();
            text = value.ToUpperInvariant();
            FitLetters();
            messageText.Text = "";
            messageBody.Alpha = 0;
            SetWidth(StartWidth);
            var typingSeconds = text.Length / LettersPerSecond;

            // All three begin together.
            transition = Tween.Sequence()
                .Insert(0, messageBody.DoFade(1, 0.2f))
                .Insert(0, Tween.To(() => Body.Size.x, SetWidth, FullWidth, 0.33f))
                .Insert(0, Tween.To(() => messageText.Text.Length, ShowLetters, text.Length, typingSeconds).Eased(Ease.Linear));
            transition.OwnedBy(this);
            anima = new HideShowAnimation(transition);
        }
    }

    private RectTransform Body => (RectTransform)messageBody.Transform;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        messageBody = Box(Style.Ink0.WithAlpha(Style.RacePanelOpacity), Style.PanelRadius)
            .At(Corner.BottomLeft, 0, 0, FullWidth, MinHeight).Pivoted(Corner.Bottom)
            .Holds(messageText = Widgets.Text("", Style.SmallButton, align: TextAlign.Center).Fill(24, Margin, 24, Margin)
                .With(label =>
                {
                    label.Wrap = true;
                    label.AutoSize = true;
                }))
            .AddCanvasGroup());

    public void Show(bool animate) => anima.Show(animate);

    public void Hide(bool animate) => anima.Hide(animate);

    /// <summary>A text that needs more than the default box gets smaller letters, or it would hide the marble.</summary>
    private void FitLetters()
    {
        SetWidth(FullWidth);
        messageText.Text = text;
        messageText.Size = Style.SmallButton.Size;
        if (messageText.PreferredHeight + 2 * Margin > MinHeight) messageText.Size *= SmallerLetters;
    }

    private void SetWidth(float width) => Body.SizeDelta = Body.SizeDelta with { x = width };

    private void ShowLetters(float count) => messageText.Text = text[..Math.Clamp((int)count, 0, text.Length)];

    /// <summary>Keeps the message over its point, as far as it fits into the view there.</summary>
    protected override void AfterUpdate()
    {
        if (PositionInWorld is not { IsAlive: true } target || (Camera ?? Camera.Main) is not { } camera) return;
        var positionInView = camera.WorldToViewportPoint(target.Position);

        // Points behind the camera are mirrored on the screen.
        if (positionInView.z < 0 && !camera.Orthographic) positionInView = Vector3.One - positionInView;
        var view = camera.Viewport;
        var screenSize = ((RectTransform)messageBody.GetComponentInParent<Canvas>()!.Root.Transform).Size;
        var viewSize = view.Size * screenSize;

        // The whole message stays below the clock and inside its own view, because another player's view may be next to it. If the text
        // needs more room than that, its letters shrink.
        var top = MathF.Min(viewSize.y, (1 - view.y) * screenSize.y - ClockRoom);
        var height = MathF.Max(MinHeight, MathF.Min(messageText.PreferredHeight + 2 * Margin, top));
        Body.SizeDelta = Body.SizeDelta with { y = height };
        var x = MathF.Max(FullWidth / 2, MathF.Min(positionInView.x * viewSize.x, viewSize.x - FullWidth / 2));
        var y = MathF.Max(0, MathF.Min(positionInView.y * viewSize.y, top - height));
        Body.AnchoredPosition = view.Min * screenSize + new Vector2(x, y);
    }
}
