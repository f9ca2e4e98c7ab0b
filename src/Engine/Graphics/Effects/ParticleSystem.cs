using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

public enum ParticleShape
{
    /// <summary>A soft puff.</summary>
    Dust,

    /// <summary>A small bright line along the particle's flight.</summary>
    Spark,

    /// <summary>A soft light.</summary>
    Light,

    /// <summary>A round speck with a clear edge.</summary>
    Speck,

    /// <summary>A flat piece, or the texture of the first material.</summary>
    Flake,
}

/// <summary>The shape in which particles start, relative to their object.</summary>
public enum EmissionShape { Point, Sphere, Ring, Box }

/// <summary>One live particle, in the world.</summary>
public struct Particle
{
    public Vector3 Position;
    public Vector3 Velocity;
    public float Age;
    public float Lifetime;
    public float Size;

    /// <summary>How far a new particle is rotated about the camera's axis, in radians.</summary>
    public float Angle;
}

/// <summary>Many small things that fly for a while: dust, sparks, snow, confetti.</summary>
public sealed class ParticleSystem : EffectRenderer
{
    public ParticleShape Shape;
    public EmissionShape StartShape;

    /// <summary>Half the size of the sphere, ring or box they start from.</summary>
    public Vector3 StartExtents = Vector3.One;

    /// <summary>New particles per second while <see cref="Emission"/> is on.</summary>
    public float Rate = 10;
    public float Lifetime = 1;
    public float Speed = 1;

    /// <summary>
    /// The direction of flight, relative to the object. From a ring, particles fly outwards instead; with full <see cref="Spread"/>, in any
    /// direction.
    /// </summary>
    public Vector3 Direction = Vector3.Forward;

    /// <summary>How much lifetime, speed and size differ from one to the next, from 0 to 1.</summary>
    public float RandomVariation = 0.3f;

    /// <summary>From 0 for all in one direction to 1 for any direction.</summary>
    public float Spread = 0.2f;

    /// <summary>A particle's radius when it starts; <see cref="EndSize"/> is its radius at the end.</summary>
    public float StartSize = 0.2f;
    public float EndSize = 0.4f;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White.WithAlpha(0);

    /// <summary>Downward acceleration in units per second squared.</summary>
    public float FallAcceleration;

    /// <summary>The fraction of their speed that particles lose in a second.</summary>
    public float Drag;

    /// <summary>How brightly particles glow, as a fraction of their colour.</summary>
    public float Glow;
    public int MaxParticles = 1000;

    /// <summary>Particles closer to the camera fade out. For snow and the like: a flake before the lens would hide the track.</summary>
    public float FadeDistance;

    /// <summary>Whether to destroy the object when emission has ended and the last particle is gone.</summary>
    public bool DestroyWhenDone;

    /// <summary>Whether new particles keep coming. Particles that already fly stay either way.</summary>
    public bool Emission = true;

    /// <summary>In radians per second.</summary>
    private const float FlakeRotation = 3;

    /// <summary>As a fraction of the spark's radius.</summary>
    private const float SparkWidth = 0.22f;

    private static readonly Random random = new(1);
    private Particle[] particles = [];
    private int count;

    /// <summary>The fraction of a particle that is due. Each update adds to it, and emits a particle for each whole one.</summary>
    private float due;

    /// <summary>Asked before a system makes room for more particles. The number is how many it would then hold in all.</summary>
    public static Func<ParticleSystem, int, bool>? MayGrow { get; set; }

    /// <summary>The live particles. Changes to them take effect.</summary>
    public Span<Particle> Particles => particles.AsSpan(0, count);

    public void Play() => Emission = true;

    public void Stop() => Emission = false;

    public void Clear() => count = 0;

    /// <summary>Emits a number of particles at once, even if <see cref="Emission"/> is off.</summary>
    public void Emit(int number)
    {
        number = Math.Min(number, MaxParticles - count);
        if (number <= 0) return;
        if (particles.Length < count + number) Grow(count + number);

        // There may be fewer places than needed, if the system wasn't allowed to grow.
        number = Math.Min(number, particles.Length - count);

        // A random start, because particles that come one by one would otherwise all begin at the same place of a ring.
        var first = RandomBetween(0, 1);
        for (var i = 0; i < number; i++)
        {
            particles[count] = MakeParticle(first + i / (float)number);
            count++;
        }
    }

    /// <summary>Makes room for a number of particles, and at least twice as much room as before, so that this seldom happens.</summary>
    private void Grow(int needed)
    {
        var capacity = Math.Min(Math.Max(needed, particles.Length * 2), MaxParticles);
        var mayGrow = MayGrow == null || MayGrow(this, capacity);
        if (mayGrow) Array.Resize(ref particles, capacity);
    }

    /// <summary>Makes a particle, with its speed, lifetime and size a little different from those of all others.</summary>
    /// <param name="roundRing">Where on a ring the particle starts; 1 is once round it.</param>
    private Particle MakeParticle(float roundRing)
    {
        var (start, outward) = ChooseStart(roundRing);
        var direction = StartShape == EmissionShape.Ring || Spread >= 1 ? outward : Direction;
        direction = (direction * (1 - MathF.Min(Spread, 1)) + RandomDirection() * Spread).Normalized;
        var lifetime = Lifetime * RandomFactor();
        return new Particle
        {
            Position = Transform.TransformPoint(start),
            Velocity = Transform.TransformDirection(direction) * (Speed * RandomFactor()),
            Lifetime = MathF.Max(lifetime, 0.01f),
            Size = RandomFactor(),
            Angle = RandomBetween(0, MathF.Tau),
        };
    }

    /// <summary>A point from which a particle starts, relative to the object, and the direction away from the middle.</summary>
    private (Vector3 Start, Vector3 Outward) ChooseStart(float roundRing)
    {
        switch (StartShape)
        {
            case EmissionShape.Sphere:
                // The cube root spreads the points evenly. Otherwise, they would crowd in the middle.
                var direction = RandomDirection();
                return (Vector3.Scale(direction * MathF.Cbrt(RandomBetween(0, 1)), StartExtents), direction);
            case EmissionShape.Ring:
                var (sine, cosine) = MathF.SinCos(MathF.Tau * (roundRing + RandomBetween(0, 0.1f)));
                return (new Vector3(cosine * StartExtents.x, 0, sine * StartExtents.z), new Vector3(cosine, 0.1f, sine));
            case EmissionShape.Box:
                var inBox = new Vector3(RandomBetween(-1, 1), RandomBetween(-1, 1), RandomBetween(-1, 1));
                return (Vector3.Scale(inBox, StartExtents), RandomDirection());
            default:
                return (Vector3.Zero, RandomDirection());
        }
    }

    private static Vector3 RandomDirection()
    {
        var height = RandomBetween(-1, 1);
        var (sine, cosine) = MathF.SinCos(RandomBetween(0, MathF.Tau));
        var radius = MathF.Sqrt(1 - height * height);
        return new Vector3(cosine * radius, height, sine * radius);
    }

    /// <summary>A factor around 1 that makes particles differ.</summary>
    private float RandomFactor() => 1 + RandomBetween(-RandomVariation, RandomVariation);

    private static float RandomBetween(float low, float high) => low + (high - low) * random.NextSingle();

    /// <summary>Moves the particles, and adds new ones at the system's rate.</summary>
    protected override void Update()
    {
        var time = Clock.Delta;
        MoveParticles(time);
        if (Emission)
        {
            due += Rate * time;
            var number = (int)due;
            due -= number;
            Emit(number);
        }
        else if (DestroyWhenDone && count == 0)
        {
            DestroyLater(SceneObject);
        }
    }

    /// <summary>Moves all particles on, and removes those whose lifetime is over.</summary>
    private void MoveParticles(float time)
    {
        var remainingSpeed = MathF.Max(0, 1 - Drag * time);
        for (var i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            particle.Age += time;
            if (particle.Age >= particle.Lifetime)
            {
                // The last particle takes the free place, and comes next.
                count--;
                particle = particles[count];
                i--;
                continue;
            }

            particle.Velocity = (particle.Velocity - new Vector3(0, FallAcceleration * time, 0)) * remainingSpeed;
            particle.Position += particle.Velocity * time;
        }
    }

    public override bool ShowsParticles => true;

    public override Bounds Bounds
    {
        get
        {
            var bounds = new Bounds(Transform.Position, Vector3.Zero);
            if (count == 0) return bounds;
            var (min, max) = (particles[0].Position, particles[0].Position);
            for (var i = 1; i < count; i++)
            {
                min = Vector3.Min(min, particles[i].Position);
                max = Vector3.Max(max, particles[i].Position);
            }

            var margin = Vector3.One * MathF.Max(StartSize, EndSize);
            return Bounds.FromMinMax(min - margin, max + margin);
        }
    }

    /// <summary>Adds a streak for each spark, and a small picture for every other particle.</summary>
    internal override void Write(EffectBatch batch)
    {
        for (var i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            var age = particle.Age / particle.Lifetime;
            var color = Color.Lerp(StartColor, EndColor, age);

            // Particles begin to fade at this distance from the camera, and are gone at half of it.
            if (FadeDistance > 0) color.a *= Math.Clamp(batch.DistanceOf(particle.Position) / FadeDistance * 2 - 1, 0, 1);
            var radius = (StartSize + (EndSize - StartSize) * age) * particle.Size;
            if (Shape == ParticleShape.Spark)
            {
                var half = particle.Velocity.Normalized * radius;
                batch.AddStreak(particle.Position - half, particle.Position + half, radius * SparkWidth, color, EffectShape.Streak, Glow);
                continue;
            }

            var shape = Shape switch
            {
                ParticleShape.Dust => EffectShape.SoftDisc,
                ParticleShape.Light => EffectShape.Light,
                ParticleShape.Speck => EffectShape.Disc,
                _ => EffectShape.Flat,
            };
            var angle = Shape == ParticleShape.Flake ? particle.Angle + particle.Age * FlakeRotation : 0;
            batch.AddDisc(particle.Position, radius, angle, color, shape, Glow);
        }
    }
}
