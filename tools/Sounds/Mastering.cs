using Rollendra.Tools.Sounds.Music;

namespace Rollendra.Tools.Sounds;

/// <summary>Adjusts how loud and how bright each sound is compared with the others, and removes clicks.</summary>
public static class Mastering
{
    private const double HighestPeak = 0.84;
    private const double MusicLoudness = -21;

    public static float[] Effect(float[] sound, Recipe recipe)
    {
        if (recipe.Loop) sound = sound.Around(loop => loop.HighPass(40));
        else sound = Trimmed(sound.HighPass(40)).Fade(0.0008, 0.015);
        return Level(recipe.Loudness - Loudness.Of(sound), sound)[0];
    }

    public static (float[] Left, float[] Right) Music(Song song)
    {
        var (left, right) = song.Render();
        var (wetLeft, wetRight) = Room.Answer(left, right);
        left = left.With(wetLeft).Around(loop => loop.HighPass(35).LowPass(9000));
        right = right.With(wetRight).Around(loop => loop.HighPass(35).LowPass(9000));
        var level = Level(MusicLoudness - Loudness.OfMusic(left, right), left, right);
        return (level[0], level[1]);
    }

    /// <summary>Changes how loud a sound is. Peaks that get too high are rounded off, so that the whole sound needn't be softer.</summary>
    private static float[][] Level(double decibels, params float[][] channels)
    {
        var gain = Math.Pow(10, decibels / 20);
        const double knee = HighestPeak * 0.6;
        foreach (var channel in channels)
        {
            for (var i = 0; i < channel.Length; i++)
            {
                var sample = channel[i] * gain;
                var over = Math.Abs(sample) - knee;
                if (over > 0) sample = Math.Sign(sample) * (knee + (HighestPeak - knee) * Math.Tanh(over / (HighestPeak - knee)));
                channel[i] = (float)sample;
            }
        }

        return channels;
    }

    /// <summary>Cuts off the end, from where the sound can't be heard any more.</summary>
    private static float[] Trimmed(float[] sound)
    {
        var silence = sound.Max(Math.Abs) * 0.0015f;
        var end = Array.FindLastIndex(sound, sample => Math.Abs(sample) > silence);
        return sound[..Math.Min(sound.Length, end + Wave.Frequency / 50)];
    }
}
