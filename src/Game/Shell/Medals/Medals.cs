using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A row of medals up to the best one. New ones come one after the other, with a rising sound.</summary>
public sealed class Medals : Component, IView
{
    private const float Pause = 0.5f;

    private readonly List<RectTransform> places = [];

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
            places.Add(this.Add(Box(Style.Ink2, Shape.Pill).Stroked(Style.Ink3, Style.Stroke).Sized(Radius * 2, Radius * 2)).Rect);
        }
    }

    public void Show(MedalType prev, MedalType current)
    {
        StopAllRoutines();
        foreach (var place in places) place.DestroyChildren();
        var before = CampaignProgressManager.MedalTypes.IndexOf(prev);
        var now = CampaignProgressManager.MedalTypes.IndexOf(current);
        for (var i = 0; i <= now; i++)
        {
            var medal = places[i].Add(View<MedalAnimation>());
            medal.Radius = Radius;
            medal.Init(CampaignProgressManager.MedalTypes[i]);
            if (i <= before) medal.Show(animate: false);
            else Award(medal, i, (i - Math.Max(before, -1)) * Pause);
        }
    }

    private void Award(MedalAnimation medal, int index, float delay) => After(Wait.Seconds(delay), () =>
    {
        medal.Show(animate: true);
        medal.AudioSource.Pitch = 0.8f + (index - 2) * 0.1f;
        medal.AudioSource.Play();
    });
}
