using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>A row of medals up to the best one. New ones come one after the other, with a rising sound.</summary>
public sealed class Medals : Component
{
    private const float Pause = 0.5f;

    /// <summary>The template of a medal.</summary>
    public string MedalPrefab = "";

    public void Show(MedalType prev, MedalType current)
    {
        Transform.DestroyChildren();
        var (before, now) = (CampaignProgressManager.MedalTypes.IndexOf(prev), CampaignProgressManager.MedalTypes.IndexOf(current));
        for (var i = 0; i <= now; i++)
        {
            var medal = TemplateRegistry.Create(MedalPrefab, Transform).GetComponent<MedalAnimation>()!;
            medal.Init(CampaignProgressManager.MedalTypes[i]);
            if (i <= before) medal.Show(animate: false);
            else Award(medal, i, (i - Math.Max(before, -1)) * Pause);
        }
    }

    private void Award(MedalAnimation medal, int index, float delay) => After(Wait.Seconds(delay), () =>
    {
        medal.Show(animate: true);
        medal.AudioSource.Group = SoundManager.Instance?.UiGroup;
        medal.AudioSource.Pitch = 0.8f + (index - 2) * 0.1f;
        medal.AudioSource.Play();
    });
}
