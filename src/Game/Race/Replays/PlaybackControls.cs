/*
 * Combines a speed step, a direction and the play/pause toggle into one signed speed. Each button
 * changes its own part of this state and ends in Announce, which updates the label and raises the
 * event.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The buttons that control the speed and the direction of a replay.</summary>
public sealed class PlaybackControls : Component, IView
{
    /// <summary>
    /// Keep the values ascending, because ChangeSpeed moves by index, and keep 1, the initial
    /// speed, among them.
    /// </summary>
    private static readonly float[] possibleTimeScales = [0.0625f, 0.125f, 0.25f, 0.5f, 0.75f, 1, 1.25f, 1.5f, 2, 4, 8, 16];

    private ToggleButton playPauseButton = null!;
    private Label playbackSpeedText = null!;
    private float currentTimeScale = 1;
    private bool isReversed;

    /// <summary>Raised when a button was clicked. The argument is the speed: 0 if paused, negative if playing backwards.</summary>
    public event Action<float>? OnPlaybackSpeedChanged;

    void IView.Build() => this.AsRow(gap: Space.Medium,
        RoundButton(GoogleIcons.swap_horiz).WhenClicked(Reverse),
        RoundButton(GoogleIcons.fast_rewind).WhenClicked(() => ChangeSpeed(-1)),
        playPauseButton = Toggle(GoogleIcons.pause, GoogleIcons.play_arrow, ButtonLook.Confirm, Shape.Pill)
            .AsCircle(52).WhenClicked(Announce).PreSelected(),
        RoundButton(GoogleIcons.fast_forward).WhenClicked(() => ChangeSpeed(+1)),
        playbackSpeedText = Text("1x", Style.Title, align: TextAlign.Center).Sized(width: 272));

    private void Reverse()
    {
        isReversed = !isReversed;
        Announce();
    }

    private void ChangeSpeed(int steps)
    {
        var index = Array.IndexOf(possibleTimeScales, currentTimeScale) + steps;
        // From 1 at index 5, +1 selects 1.25. At 16, index 12 is clamped to 11, so the speed
        // stays.
        currentTimeScale = possibleTimeScales[Math.Clamp(index, 0, possibleTimeScales.Length - 1)];
        Announce();
    }

    private void Announce()
    {
        var speed = isReversed ? -currentTimeScale : currentTimeScale;
        // The label shows the chosen speed even when the event reports 0. Invariant formatting
        // keeps the decimal point, as in "-0.5x".
        playbackSpeedText.Text = FormattableString.Invariant($"{speed}x");
        OnPlaybackSpeedChanged?.Invoke(playPauseButton.Value ? 0 : speed);
    }
}
