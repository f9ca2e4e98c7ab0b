using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A row with the player's best medal and all lower ones. New medals appear one by one, with a rising sound.</summary>
public sealed class Medals : Component, IView
{
    /// <summary>Time before each new medal, in seconds.</summary>
    private const float Interval = 0.5f;

    private readonly List<Shape> places = [];

    /// <summary>The radius of a medal and of its place.</summary>
    public float Radius
    {
        get;
        set
        {
            foreach (var place in places) place.Sized(value * 2, value * 2);
            foreach (var medal in GetComponentsInChildren<MedalAnimation>(includeInactive: true)) medal.Radius = value;
            field = value;
        }
    } = 60;

    void IView.Build()
    {
        this.AsRow(gap: 0);
        foreach (var _ in CampaignProgressManager.MedalTypes)
        {
            if (places.Count > 0) this.Add(Area().Sized(Space.Tiny, flexibleWidth: 1));
            places.Add(this.Add(Box(Style.Ink2, Shape.Pill).Stroked(Style.Ink3, Style.Stroke).Sized(Radius * 2, Radius * 2)));
        }
    }

    /// <summary>Shows the medals up to the previous best one immediately, and then the new ones one by one.</summary>
    /// <param name="delay">Additional seconds before the first new medal.</param>
    public void Show(MedalType prev, MedalType current, float delay = 0)
    {
        StopAllRoutines();
        foreach (var place in places)
        {
            place.Transform.DestroyChildren();
            place.Enabled = true;
        }

        var previousRank = CampaignProgressManager.MedalTypes.IndexOf(prev);
        var currentRank = CampaignProgressManager.MedalTypes.IndexOf(current);
        for (var i = 0; i <= currentRank; i++)
        {
            var medal = places[i].Add(View<MedalAnimation>());
            medal.Radius = Radius;
            medal.Init(CampaignProgressManager.MedalTypes[i]);
            if (i <= previousRank) ShowInPlace(medal, animate: false);
            else AwardLater(medal, rank: i, delay + (i - previousRank) * Interval);
        }
    }

    /// <summary>Hides the empty place, because most medals don't cover all of it.</summary>
    private static void ShowInPlace(MedalAnimation medal, bool animate)
    {
        medal.Transform.Parent!.GetComponent<Shape>()!.Enabled = false;
        medal.Show(animate);
    }

    private void AwardLater(MedalAnimation medal, int rank, float delay) => After(Wait.Seconds(delay), () =>
    {
        ShowInPlace(medal, animate: true);

        // The pitch rises with each medal.
        medal.AudioSource.Pitch = 0.8f + (rank - 2) * 0.1f;
        medal.AudioSource.Play();
    });
}
